#pragma once
// The ladder that ranked matches move players on. Bronze to Crown have levels, of which 1 is the highest; each level
// holds so many stars, and one more leads to the next.

#include <vector>

#include "models/season.h"

namespace game {

class Ladder {
 public:
  Ladder();                                                      // as the game knows it
  explicit Ladder(const std::vector<VSRankRewardModel>& rungs);  // as the season says; of two for one level, the first

  int Stars(const VSRankModel& at) const;    // that its level holds; -1: no end
  VSRankModel Up(VSRankModel from) const;    // by one star
  VSRankModel Down(VSRankModel from) const;  // from the very bottom it leads nowhere

 private:
  struct Rung {
    int rank, level, stars;
  };
  const Rung* Of(const VSRankModel& at) const;

  std::vector<Rung> rungs_;  // of the ranks with levels, from the lowest up
  int master_ = -1, legend_ = -1;
};

}  // namespace game
