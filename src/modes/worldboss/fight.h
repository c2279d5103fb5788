#pragma once
// What counts in the fight with a world boss: points, or the breath of both sides where singers have instruments.

#include "battle/goal.h"

namespace game {

enum class Instrument { None, Bell, Flute, Drum };  // guards, mends, strikes; as the server numbers classes

struct Breath {  // as the server tells it
  int boss = 0, singers = 0;
  const int most_boss = 100, most_singers = 100;
  const Instrument own{};            // of the player
  int Percent(PlayType side) const;  // above 0 as long as anything is left
};

// How far a side has come in what the singers are the closest to: their points, and the boss's share of what is asked.
int WorldBossPoints(const Match& match, const std::vector<WinCondition>& goals, PlayType side);
void SetPoints(Match& match, int player_class);  // for the board
bool HasReached(Match& match, const WinCondition& goal);

}  // namespace game
