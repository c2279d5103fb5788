#pragma once

#include "models/rank.h"

namespace game {

std::string RankText(Ranks rank);                   // "Gold"; "" for none
std::string RankText(const VSRankModel& standing);  // "Gold III"

}  // namespace game
