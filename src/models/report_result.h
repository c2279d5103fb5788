#pragma once
// The server's reply to the report of a finished play.

#include "models/reward.h"

namespace game {

struct DummyLike {       // a like to show after the result
  int Delay = 0;         // ms
  std::string From, To;  // player ids
  void Json(platform::JsonFields& f);
};

struct SummonRewardModel {
  game::Rewards Rewards;
  std::string Description;
  void Json(platform::JsonFields& f);
};

enum class ArenaStatus { Continue, Escape, Interrupt, Fail, Success };

struct ArenaPendingInfoModel {
  int Diamond = 0, RoundIndex = 0, WinCount = 0;
  ArenaStatus Status = ArenaStatus::Continue;
  int64_t StartTs = 0;
  std::optional<int> DiamondOff;  // percent
  std::string TicketID;
  void Json(platform::JsonFields& f);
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
  void Json(platform::JsonFields& f);
};

}  // namespace game
