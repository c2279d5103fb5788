#pragma once
// A place on a board of the best: of a song, of the gods, of guilds, of a world boss.

#include "shell/widgets/players.h"

namespace game {

constexpr float kLeaderRowHeight = 132;

class LeaderRow : public View {
 public:
  // Place 0: beyond the seats; then the share of all players shows. Nobody: the seat is free.
  void Show(int place, const LeaderModel* leader, bool own, std::optional<PlayerRow::Action> action = {});
  bool whole_share = false;  // rounded up

 private:
  Image card = ui("card"), mark = ui("mark"), medal = ui("medal"), avatar = ui("avatar");
  Object who = ui("who"), face = ui("face"), free = ui("free");
  Text rank = ui("rank"), score = ui("score");
  NameBox* name = Open<NameBox>(ui("name"));
  Button button = ui("action");
};

}  // namespace game
