#pragma once

#include "models/season.h"

namespace game {

std::string RankText(Ranks rank);                   // "Gold"; "" for none
std::string RankText(const VSRankModel& standing);  // "Gold III"

}  // namespace game
