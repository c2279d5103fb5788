#pragma once
// The way from the standing that the player has seen to the one that he has now.

#include "models/ladder.h"

namespace game {

// What this device has shown last. It is there before the first match, too, with no rank.
struct ShownStanding {
  VSRankModel rank{.Rank = -1, .Level = -1, .Star = -1};
  int shields = -1;
  bool Known() const { return rank.Rank >= 0; }

  static ShownStanding Load();
  static void WonShields(int count);
  void Save() const;
};

struct RankStep {
  enum Kind { Revived, Fallen, HeartLost, ShieldSpent, Star, Bonus } kind;  // the first two end a revival
  VSRankModel after;
};
// What the last match has changed, one thing after the other.
std::vector<RankStep> Replay(const ShownStanding& shown, const VSSeasonModel& season, const Ladder& ladder);

VSRankModel StandingIn(const VSSeasonModel& season);  // the player's; without a match, the lowest

// The rank or its level is another one: the player is told.
bool ChangesLevel(const VSRankModel& before, const VSRankModel& after);

}  // namespace game
