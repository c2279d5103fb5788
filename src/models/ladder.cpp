#include "models/ladder.h"

#include <algorithm>
#include <tuple>

namespace game {
namespace {

constexpr int kMaster = static_cast<int>(Ranks::Master), kLegend = static_cast<int>(Ranks::Legend);

}  // namespace

Ladder::Ladder() : master_(24), legend_(49) {
  constexpr struct {
    Ranks rank;
    int levels, stars;
  } kRanks[] = {{Ranks::Bronze, 3, 3},   {Ranks::Silver, 3, 3},  {Ranks::Gold, 4, 3},
                {Ranks::Platinum, 4, 3}, {Ranks::Diamond, 4, 4}, {Ranks::Crown, 4, 5}};
  for (const auto& [rank, levels, stars] : kRanks)
    for (int level = levels; level > 0; --level) rungs_.push_back({static_cast<int>(rank), level, stars});
}

Ladder::Ladder(const std::vector<VSRankRewardModel>& rungs) {
  for (const VSRankRewardModel& reward : rungs) {
    const VSRankModel& rank = reward.RankInfo;
    if (rank.Rank == kMaster && master_ < 0) master_ = rank.Star;
    else if (rank.Rank == kLegend && legend_ < 0) legend_ = rank.Star;
    else if (rank.GetRank() != Ranks::None && rank.Rank < kMaster && !Of(rank))
      rungs_.push_back({rank.Rank, rank.Level, rank.Star});
  }
  std::ranges::sort(rungs_, {}, [](const Rung& rung) { return std::pair(rung.rank, -rung.level); });
}

const Ladder::Rung* Ladder::Of(const VSRankModel& at) const {
  const auto found =
      std::ranges::find_if(rungs_, [&](const Rung& r) { return r.rank == at.Rank && r.level == at.Level; });
  return found == rungs_.end() ? nullptr : &*found;
}

int Ladder::Stars(const VSRankModel& at) const {
  if (at.Rank == kMaster) return master_;
  if (at.Rank == kLegend) return legend_;
  const Rung* rung = Of(at);
  return rung ? rung->stars : -1;
}

VSRankModel Ladder::Up(VSRankModel from) const {
  ++from.Star;
  if (const int holds = Stars(from); holds < 0 || from.Star <= holds || from.Rank >= kLegend) return from;
  if (from.Rank == kMaster) {
    from.Rank = kLegend;
    return from;
  }
  const Rung* next = Of(from) + 1;
  const bool top = next == rungs_.data() + rungs_.size();
  from.Rank = top ? kMaster : next->rank;
  from.Level = top ? -1 : next->level;
  from.Star = 1;
  return from;
}

VSRankModel Ladder::Down(VSRankModel from) const {
  --from.Star;
  if (from.Rank == kLegend && from.Star <= master_) from.Rank = kMaster;
  if (from.Star >= 0) return from;
  const Rung* now = Of(from);
  if (from.Rank == kMaster && !rungs_.empty()) now = &rungs_.back() + 1;
  const Rung* below = now && now != rungs_.data() ? now - 1 : nullptr;
  from.Star = below ? below->stars - 1 : 0;
  if (below) {
    from.Rank = below->rank;
    from.Level = below->level;
  }
  return from;
}

}  // namespace game
