#include "playroom/core/hit.h"

#include <algorithm>
#include <cmath>

namespace game {

float ScoreShare(InnerHitResult result) {
  constexpr float kShares[] = {0, 0, -1, 0.5f, 0.75f, 1};
  return kShares[size_t(result)];
}

// Quarters of a step are whole numbers. Adding those, thousands of hits come to exactly the full score.
void Tally::Judge(Hit& hit, int full_score, int64_t steps) const {
  hit.score = score;
  hit.combo = combo;
  if (hit.kind == Hit::Touch || hit.result == InnerHitResult::None) return;
  const double all = 4 * double(steps);
  if (full_score > 0 && all > 0) {
    const double quarters = std::round(score * all / full_score) + 4 * ScoreShare(hit.result);
    hit.score = std::clamp(quarters, 0.0, all) * full_score / all;
  }
  hit.combo = hit.result == InnerHitResult::Miss ? 0 : combo + 1;
}

void Tally::Take(const Hit& hit) {
  score = hit.score;
  combo = hit.combo;
  max_combo = std::max(max_combo, combo);
  if (hit.kind == Hit::Judged) ++results[size_t(hit.result)];
}

int Tally::Points() const { return int(std::lround(score)); }

}  // namespace game
