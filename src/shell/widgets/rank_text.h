#pragma once

#include <set>
#include <vector>

#include "models/rank.h"

namespace game {

std::string RankText(Ranks rank);                              // "Gold"; "" for none
std::string RankText(const VSRankModel& standing);             // "Gold III"
std::string SeasonText(int season, const std::string& title);  // "Season 20-Lamps Out"; some have no title

std::vector<Ranks> RanksToOffer(std::set<Ranks> also);  // those of the season, and these; the lowest first

}  // namespace game
