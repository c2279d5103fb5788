#pragma once
// The rules of the ranked ladder: tiers of levels, levels of stars. Level 1 is the highest of its tier.

#include "models/season.h"

namespace game::devserver {

struct Tier {
  Ranks rank;
  int levels, stars;  // stars that a level holds; one more leads to the next. No levels: stars are counted on
};
inline constexpr Tier kTiers[] = {{Ranks::Bronze, 3, 3},   {Ranks::Silver, 3, 3},  {Ranks::Gold, 4, 3},
                                  {Ranks::Platinum, 4, 3}, {Ranks::Diamond, 4, 4}, {Ranks::Crown, 4, 5},
                                  {Ranks::Master, 0, 24},  {Ranks::Legend, 0, 49}, {Ranks::Vantarch, 0, 0}};

VSRankModel Bottom(const Tier& tier);
const Tier& TierOf(const VSRankModel& standing);
int Height(const VSRankModel& standing);  // stars above the bottom of the ladder
VSRankModel AtHeight(int stars);

void Rise(VSRankModel& standing);       // by one star
bool Fall(VSRankModel& standing);       // by one star; false when there is nothing to lose
bool LeavesTier(VSRankModel standing);  // when it loses one star more

}  // namespace game::devserver
