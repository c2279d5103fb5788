#pragma once

#include <cstdint>
#include <string>

#include "platform/data/json.h"

namespace game {

// What came out of one play.
struct ResultSummary {
  std::string sid, aid;
  int perfect = 0, great = 0, good = 0, miss = 0;
  int blood = 0;  // HP left
  int score = 0;
  int maxCombo = 0;
  bool allCombo = false;  // no miss
  int64_t nodeCount = 0;  // combo steps of both sides
  int64_t maxScore = 0;
  int topStar = 0;
  int progress = 0;    // percent of the song; up to 110
  int clickCount = 0;  // lane presses

  // The counts under their names in reports. The ids stand elsewhere in each report.
  void Json(platform::JsonFields& f);
};

}  // namespace game
