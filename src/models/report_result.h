#pragma once
// The server's reply to the report of a finished play.

#include "models/reward.h"

namespace game {

struct DummyLike {       // a like to show after the result
  int Delay = 0;         // ms
  std::string From, To;  // player ids
  void Json(platform::JsonFields& f) { f("delay", Delay)("from", From)("to", To); }
};

struct SummonRewardModel {
  game::Rewards Rewards;
  std::string Description;
  void Json(platform::JsonFields& f) { f("rewards", Rewards)("description", Description); }
};

enum class ArenaStatus { Continue, Escape, Interrupt, Fail, Success };

struct ArenaPendingInfoModel {
  int Diamond = 0, RoundIndex = 0, WinCount = 0;
  ArenaStatus Status = ArenaStatus::Continue;
  int64_t StartTs = 0;
  std::optional<int> DiamondOff;  // percent
  std::string TicketID;
  void Json(platform::JsonFields& f) {
    f("diamond", Diamond)("status", Status)("round_index", RoundIndex)("win_count", WinCount);
    f("start_ts", StartTs)("diamond_off", DiamondOff)("ticket_id", TicketID);
  }
};

struct ReportResultModel {
  std::optional<int> Result;  // not 0: won
  std::optional<bool> newRecord;
  std::optional<int> gainDiamond, point, relics;
  game::Rewards Rewards, ExtraRewards;
  std::vector<SummonRewardModel> SummonRewards;
  std::vector<float> MultipleFactors;
  std::optional<ArenaPendingInfoModel> ArenaState;
  std::vector<game::DummyLike> DummyLike;
  int FeverType = 0;
  std::optional<FreePlayModel> Free;
  void Json(platform::JsonFields& f) {
    f("result", Result)("new_record", newRecord)("gain_diamond", gainDiamond)("point", point);
    f("rewards", Rewards)("extra_rewards", ExtraRewards)("summon_rewards", SummonRewards)("relics", relics);
    f("multiple_factors", MultipleFactors)("arena_state", ArenaState)("likes", DummyLike);
    f("fever_hit", FeverType)("free", Free);
  }
};

}  // namespace game
