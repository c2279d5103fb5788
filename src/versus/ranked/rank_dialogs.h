#pragma once
// What a player hears of a step on the ladder. All return when he has seen it.

#include "models/season.h"
#include "platform/run/task.h"

namespace game {

platform::Task<> ShowRankChange(VSRankModel before, VSRankModel after);  // another rank, level or place on the board
platform::Task<> ShowLostHeart(int left, int of);
platform::Task<> ShowRevival();

void ShowSeasonRewards();  // of each rank, and what the player has done in this season

}  // namespace game
