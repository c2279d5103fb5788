#include "models/rank.h"

#include <tuple>

namespace game {

Ranks VSRankModel::GetRank() const {
  using enum Ranks;
  for (const Ranks rank : {Bronze, Silver, Gold, Platinum, Diamond, Crown, Master, Legend, Vantarch})
    if (Rank == static_cast<int>(rank)) return rank;
  return None;
}

bool VSRankModel::IsAbove(const VSRankModel& other) const {
  return std::tuple(Rank, -Level, Star) > std::tuple(other.Rank, -other.Level, other.Star);
}

void VSRankModel::Json(platform::JsonFields& f) {
  f("rank", Rank).Within("level", Level, 0, 100).Within("star", Star, 0, 1e6);
  f.Within("current_heart", CurrentHeart, 0, 20).Within("max_heart", MaxHeart, 0, 20);
  f("bonus_point", BonusPoint)("rank_num", RankNum)("update_ts", UpdateTs);
}

}  // namespace game
