#include "models/season.h"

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
  f("rank", Rank), f("level", Level), f("star", Star), f("current_heart", CurrentHeart), f("max_heart", MaxHeart);
  f("bonus_point", BonusPoint), f("rank_num", RankNum), f("update_ts", UpdateTs);
}

void VSRankRewardModel::Json(platform::JsonFields& f) {
  f("rank_info", RankInfo), f("rewards", Rewards), f("status", Status), f("highlight", Highlight);
  f("rank_description", RankDescription), f("reward_description", RewardDescription);
}

const std::string& VSSeasonModel::LastMatchID() const {
  return RankDiff && !RankDiff->LastMatchID.empty() ? RankDiff->LastMatchID : LastMatch;
}

void VSSeasonModel::Json(platform::JsonFields& f) {
  f.Vital("season_id", SeasonID), f("title", Title), f("description", Description), f("cover", SeasonCover);
  f("description_detail", DescriptionDetail), f("season_theme", Theme), f("start_ts", StartTs), f("end_ts", EndTs);
  f("rank_rewards", RankRewards), f("record", Record), f("open_condition", OpenCondition);
  f("prev_season", PrevSeason), f("rank_diff", RankDiff), f("star_shield", StarShield), f("last_match_id", LastMatch);
  f("star_boost", StarBoost), f("private_room", PrivateRoom), f("active_point", ActivePoint);
  f("lottery_cost", LotteryCost), f("task_status", TaskStatus), f("collection_id", CollectionID);
  f("keepsake_tasks_id", KeepsakeTasksID), f("vs_pass", VSPass), f("activity", Activity);
  f("world_faction_rank", WorldFactionRank);
}

}  // namespace game
