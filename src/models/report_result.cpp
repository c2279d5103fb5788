#include "models/report_result.h"

namespace game {

void DummyLike::Json(platform::JsonFields& f) { f("delay", Delay)("from", From)("to", To); }
void SummonRewardModel::Json(platform::JsonFields& f) { f("rewards", Rewards)("description", Description); }
void ArenaPendingInfoModel::Json(platform::JsonFields& f) {
  f("diamond", Diamond)("status", Status)("round_index", RoundIndex)("win_count", WinCount);
  f("start_ts", StartTs)("diamond_off", DiamondOff)("ticket_id", TicketID);
}
void ReportResultModel::Json(platform::JsonFields& f) {
  f("result", Result)("new_record", newRecord)("gain_diamond", gainDiamond)("point", point);
  f("rewards", Rewards)("extra_rewards", ExtraRewards)("summon_rewards", SummonRewards)("relics", relics);
  f("multiple_factors", MultipleFactors)("arena_state", ArenaState)("likes", DummyLike);
  f("fever_hit", FeverType)("free", Free);
}

}  // namespace game
