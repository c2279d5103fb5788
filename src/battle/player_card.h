#pragma once
// One of the two of a match, with his team: while it loads and at its end.

#include "battle/match.h"
#include "shell/widgets/players.h"
#include "stage/line_up.h"

namespace game {

PlayerInfoModel Self();  // the player's own card: as others see him

class PlayerCard : public View {
 public:
  void Show(const Fighter& fighter, const Match& match);
  LineUp* const team = Open<LineUp>(ui("team"));

 private:
  RankImage* rank = Open<RankImage>(ui("rank"));
  NameBox* name = Open<NameBox>(ui("name"));
  Text part = ui("part");
  Object you = ui("you");
};

}  // namespace game
