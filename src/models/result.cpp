#include "models/result.h"

namespace game {

void ResultSummary::Json(platform::JsonFields& f) {
  f("score", score);
  f("perfect", perfect);
  f("great", great);
  f("good", good);
  f("miss", miss);
  f("max_combo", maxCombo);
  f("has_full_combo", allCombo);
  f("blood", blood);
  f("node_count", nodeCount);
  f("full_score", maxScore);
  f("top_star", topStar);
  f("progress", progress);
  f("c_count", clickCount);
}

}  // namespace game
