#pragma once
// The server's reply to the report of a finished play.

#include "models/reward.h"

namespace game {

struct DummyLike {  // a like to show after the result
  int Delay = 0;    // ms
  std::string From, To;  // player ids
  void Json(platform::JsonFields& f) { f("delay", Delay), f("from", From), f("to", To); }
};

struct SummonRewardModel {
  game::Rewards Rewards;
  std::string Description;
  void Json(platform::JsonFields& f) { f("rewards", Rewards), f("description", Description); }
};

enum class ArenaStatus { Continue, Escape, Interrupt, Fail, Success };

struct ArenaPendingInfoModel {
  int Diamond = 0, RoundIndex = 0, WinCount = 0;
  ArenaStatus Status = ArenaStatus::Continue;
  int64_t StartTs = 0;
  std::optional<int> DiamondOff;  // percent
  std::string TicketID;
  void Json(platform::JsonFields& f) {
    f("diamond", Diamond), f("status", Status), f("round_index", RoundIndex), f("win_count", WinCount);
    f("start_ts", StartTs), f("diamond_off", DiamondOff), f("ticket_id", TicketID);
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
    f("result", Result), f("new_record", newRecord), f("gain_diamond", gainDiamond), f("point", point);
    f("rewards", Rewards), f("extra_rewards", ExtraRewards), f("summon_rewards", SummonRewards), f("relics", relics);
    f("multiple_factors", MultipleFactors), f("arena_state", ArenaState), f("likes", DummyLike);
    f("fever_hit", FeverType), f("free", Free);
  }
};

}  // namespace game
