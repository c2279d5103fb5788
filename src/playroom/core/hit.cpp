#include "playroom/core/hit.h"

#include <algorithm>

namespace game {

float ScoreShare(InnerHitResult result) {
  constexpr float kShares[] = {0, 0, -1, 0.5f, 0.75f, 1};
  return kShares[size_t(result)];
}

void Tally::Judge(Hit& hit, float full_score, int64_t steps) const {
  hit.score = score;
  hit.combo = combo;
  if (hit.kind == Hit::Touch || hit.result == InnerHitResult::None) return;
  const float step = steps > 0 ? full_score / float(steps) : 0;
  hit.score = std::clamp(score + ScoreShare(hit.result) * step, 0.f, full_score);
  hit.combo = hit.result == InnerHitResult::Miss ? 0 : combo + 1;
}

void Tally::Take(const Hit& hit) {
  score = hit.score;
  combo = hit.combo;
  max_combo = std::max(max_combo, combo);
  if (hit.kind == Hit::Judged) ++results[size_t(hit.result)];
}

}  // namespace game
