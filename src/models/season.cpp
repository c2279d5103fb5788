#include "models/season.h"

namespace game {

void VSRankRewardModel::Json(platform::JsonFields& f) {
  f("rank_info", RankInfo)("rewards", Rewards)("status", Status)("highlight", Highlight);
  f("rank_description", RankDescription)("reward_description", RewardDescription);
}

const std::string& VSSeasonModel::LastMatchID() const {
  return RankDiff && !RankDiff->LastMatchID.empty() ? RankDiff->LastMatchID : LastMatch;
}

void VSSeasonModel::Json(platform::JsonFields& f) {
  f.Vital("season_id", SeasonID)("title", Title)("description", Description)("cover", SeasonCover);
  f("description_detail", DescriptionDetail)("season_theme", Theme)("start_ts", StartTs)("end_ts", EndTs);
  f("rank_rewards", RankRewards)("record", Record)("open_condition", OpenCondition);
  f("prev_season", PrevSeason)("rank_diff", RankDiff)("star_shield", StarShield)("last_match_id", LastMatch);
  f("star_boost", StarBoost)("private_room", PrivateRoom)("active_point", ActivePoint);
  f("lottery_cost", LotteryCost)("task_status", TaskStatus)("collection_id", CollectionID);
  f("keepsake_tasks_id", KeepsakeTasksID);
}

void VSRecordModel::Json(platform::JsonFields& f) {
  f("rank_info", RankInfo)("max_rank_info", MaxRankInfo)("wins", Wins)("fails", Fails);
  f("boss_assault_kills", BossAssaultKills)("divinity_display_times", DivinityDisplayTimes);
}
void VSRankDiffModel::Json(platform::JsonFields& f) {
  f("last_match_id", LastMatchID).Within("star", Star, -20, 20)("bonus_point", BonusPoint)("is_boosted", IsBoosted);
}
void VSSeasonOpenCondition::Json(platform::JsonFields& f) { f("current_round", CurrentRound)("need_round", NeedRound); }
void VSPrevSeason::Json(platform::JsonFields& f) {
  f("season_id", PrevSeasonID)("title", PrevSeasonTitle)("rank_info", PrevSeasonRank);
}
void VSStarBoosterModel::Json(platform::JsonFields& f) { f("count", Count)("end_ts", EndTs); }

}  // namespace game
