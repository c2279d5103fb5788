#pragma once
// Charts made from what a song's two voices sing.

#include <string>
#include <vector>

#include "score.h"

struct Level {
  const char* name;
  int difficulty;  // as the game counts it
  double speed;    // of the falling notes, units per ms
  double gap;      // seconds from one note to the next, at least
  double doubles;  // seconds around an accent that gets a second lane
};

inline constexpr Level kLevels[] = {
    {"first", 1, 0.8, 0.42, 0.5}, {"easy", 1, 0.9, 0.42, 10}, {"normal", 2, 1.1, 0.2, 0.4}, {"hard", 3, 1.4, 0.1, 0.2}};

std::string WriteChart(const Score& score, const Level& level, int total_ms);
