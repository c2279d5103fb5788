#pragma once
// Where the player stands on the ladder: his rank, and the stars of its level.

#include "models/ladder.h"
#include "shell/widgets/players.h"

namespace game {

class RankBar : public View {
 public:
  void Show(const VSRankModel& standing);

 private:
  void ShowStars(int lit, int of);

  RankImage* rank = Open<RankImage>(ui("rank"));
  Text name = ui("name"), count = ui("count");
  Object stars = ui("stars"), counted = ui("counted");
};

}  // namespace game
