#include "devserver/ladder.h"

#include <algorithm>

namespace game::devserver {

VSRankModel Bottom(const Tier& tier) { return {.Rank = static_cast<int>(tier.rank), .Level = tier.levels}; }

const Tier& TierOf(const VSRankModel& standing) {
  const Tier* tier = std::ranges::find(kTiers, standing.GetRank(), &Tier::rank);
  return tier == std::end(kTiers) ? kTiers[0] : *tier;
}

int Height(const VSRankModel& standing) {
  int height = standing.Star;
  for (const Tier* tier = kTiers; tier != &TierOf(standing) && tier->levels > 0; ++tier)
    height += tier->levels * tier->stars;
  const Tier& own = TierOf(standing);
  return own.levels > 0 ? height + (own.levels - standing.Level) * own.stars : height;
}

// A full level passes into the next one with one star. Above the levels, stars are counted on.
void Rise(VSRankModel& standing) {
  const Tier* tier = &TierOf(standing);
  if (++standing.Star <= tier->stars || tier->rank == Ranks::Vantarch) return;
  const bool next_tier = standing.Level <= 1;
  if (next_tier) standing.Rank = static_cast<int>(tier[1].rank);
  if (tier->levels == 0) return;
  standing.Level = next_tier ? tier[1].levels : standing.Level - 1;
  standing.Star = 1;
}

VSRankModel AtHeight(int stars) {
  VSRankModel standing = Bottom(kTiers[0]);
  for (; stars > 0; --stars) Rise(standing);
  return standing;
}

bool Fall(VSRankModel& standing) {
  const Tier* tier = &TierOf(standing);
  if (standing.Star > 0) {
    --standing.Star;
    const bool below = tier->rank > Ranks::Master && standing.Star <= tier[-1].stars;
    if (below) standing.Rank = static_cast<int>(tier[-1].rank);
    return true;
  }
  if (standing.Level < tier->levels) ++standing.Level;
  else if (tier == kTiers) return false;
  else {
    standing.Rank = static_cast<int>((--tier)->rank);
    standing.Level = 1;
  }
  standing.Star = tier->stars - 1;
  return true;
}

bool LeavesTier(VSRankModel standing) {
  const int rank = standing.Rank;
  return Fall(standing) && standing.Rank != rank;
}

}  // namespace game::devserver
