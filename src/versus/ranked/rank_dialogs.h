#pragma once
// What a player hears of a step on the ladder. All return when he has seen it.

#include "models/rank.h"
#include "platform/run/task.h"

namespace game {

platform::Task<> ShowRankChange(VSRankModel before, VSRankModel after);  // another rank, level or place on the board
platform::Task<> ShowLostHeart(int left, int of);
platform::Task<> ShowRevival();

// Of each rank, and what the player has done in this season. The second tab has its keepsakes.
void ShowSeasonRewards(int tab = 0);

}  // namespace game
