#pragma once
// How players show, wherever they do. A screen gives each widget an object of its layout:
//
//   NameBox* name = Open<NameBox>(ui("name"));
//   name->Show(player);

#include "foundation/singleton.h"
#include "models/player.h"

namespace game {

class RankImage : public View {
 public:
  void Show(const std::optional<VSRankModel>& rank);  // without one, the lowest
};

class NameBox : public View {  // name, border, guild, place on the board of the best
 public:
  void Show(const PlayerInfoModel& player);  // the name as it is, whatever tags are in it
  void FollowSelf();

 private:
  Image border = ui("border");
  Text name = ui("name"), guild = ui("guild"), place = ui("place");
};

class PlayerRow : public View {  // friends, requests, guild members, invitations, leaderboards
 public:
  struct Action {
    std::string caption;
    std::function<Task<>()> run = {};  // none: only the words, "invited"
  };
  void Show(const PlayerInfoModel& player, std::string_view line, std::vector<Action> actions = {});  // up to three

  // Beside a name, in rows, rooms and results: the button to make friends, or the player's own emoticons.
  static inline std::function<void(Object place, const PlayerInfoModel& player)> Beside = [](auto, auto&) {};

 private:
  NameBox* name = Open<NameBox>(ui("name"));
  Text line = ui("line");
  Button buttons[3] = {ui("first"), ui("second"), ui("third")};
};

}  // namespace game
