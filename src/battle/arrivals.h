#pragma once
// Before a battle, its players arrive with the effects that they wear.

#include "battle/match.h"

namespace game {

int64_t ArrivalTime(const Match& match);  // ms, of all; 0: nobody wears one

// From the match's start on. Until then those who wear one are not there. When the task ends early, all are at once.
Task<> ShowArrivals(std::shared_ptr<Match> match);

}  // namespace game
