#pragma once
// How players show, wherever they do. A screen gives each widget an object of its layout:
//
//   NameBox* name = Open<NameBox>(ui("name"));
//   name->Show(player);

#include "foundation/singleton.h"
#include "models/player.h"
#include "platform/tree/view.h"

namespace game {

std::string NameOf(const std::optional<UserModel>& player);  // for any text: on one line, no tag in it works
std::string LevelText(const VSRankModel& rank);              // "III"; the highest ranks have none
const char* LightOf(Ranks rank);  // the layout that draws it; without a rank, that of the lowest

class RankImage : public View {
 public:
  void Show(const std::optional<VSRankModel>& rank);  // without one, the lowest

 private:
  Object light = ui("light"), plate = ui("plate");
  Text level = ui("level");
  std::string shown_;
};

class NameBox : public View {  // place on the board of the best, name, border, guild
 public:
  void Show(const PlayerInfoModel& player);        // the name as it is, whatever tags are in it
  void FollowSelf();                               // the player's own name and border
  float Width() const { return border.Size().x; }  // of what is shown
  bool centred = false;                            // else at the left

 private:
  void ShowName(const std::string& text, const std::optional<BoxModel>& box);
  Task<> LoadBorder(BoxModel box);
  void ShowBorder(const BoxModel& box);
  void Late() override;

  Image border = ui("border");
  Object parts = ui("parts");
  Text place = ui("place"), name = ui("name"), guild = ui("guild");
  std::string box_;  // its id
};

CoverModel FaceOf(const std::optional<UserModel>& user);  // his picture, or his singer

class PlayerRow : public View {  // friends, requests, guild members, invitations, leaderboards
 public:
  struct Action {
    std::string caption;
    std::function<Task<>()> run = {};  // none: only the words, "invited"
    const char* drawing = nullptr;     // a layout in place of the caption
  };
  void Show(const PlayerInfoModel& player, std::string_view about, std::vector<Action> actions = {});  // up to three
  void ShowState(GameState state);  // a light beside the picture, too; who is offline stands back

  // What rooms and results have beside a name: the button to make friends, or the player's own emoticons. `screen` is
  // its name in traces.
  static inline std::function<void(Object place, const PlayerInfoModel& player, const char* screen)> Beside =
      [](auto, auto&, auto) {};

 private:
  void ShowAction(const Button& button, const Action& action);
  Image avatar = ui("avatar");
  Object face = ui("face"), who = ui("who");
  Image state = ui("state");
  RankImage* rank = Open<RankImage>(ui("rank"));
  NameBox* name = Open<NameBox>(ui("name"));
  Text about = ui("about");
  Button buttons[3] = {ui("first"), ui("second"), ui("third")};
};

}  // namespace game
