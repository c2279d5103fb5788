#pragma once
// The seasons of the versus mode, and the ladder that players climb in them. Times are server times in ms.

#include "models/rank.h"
#include "models/reward.h"

namespace game {

struct VSRankRewardModel {  // what a rank pays
  enum class RewardStatus { Uncompleted, Unreceived, Received };
  VSRankModel RankInfo;
  game::Rewards Rewards;
  RewardStatus Status = RewardStatus::Uncompleted;
  int Highlight = 0;
  std::string RankDescription, RewardDescription;
  void Json(platform::JsonFields& f);
};

struct VSRecordModel {  // the player's, in one season
  std::optional<VSRankModel> RankInfo, MaxRankInfo;
  int Wins = 0, Fails = 0;
  int BossAssaultKills = 0, DivinityDisplayTimes = 0;  // won as the boss; sung as a god
  void Json(platform::JsonFields& f);
};

struct VSRankDiffModel {  // by the last match
  std::string LastMatchID;
  int Star = 0, BonusPoint = 0;
  bool IsBoosted = false;
  void Json(platform::JsonFields& f);
};

struct VSSeasonOpenCondition {  // songs to play alone before ranked matches open
  int CurrentRound = 0, NeedRound = 0;
  void Json(platform::JsonFields& f);
};

struct VSPrevSeason {
  int PrevSeasonID = 0;
  std::string PrevSeasonTitle;
  std::optional<VSRankModel> PrevSeasonRank;  // at its end
  void Json(platform::JsonFields& f);
};

struct VSStarBoosterModel {  // while one runs, won matches bring more
  int Count = 0;             // that the player holds
  int64_t EndTs = 0;
  void Json(platform::JsonFields& f);
};

// GET /korvandel/battle/season
struct VSSeasonModel {
  enum class HintStatus { NotShow = -1, Normal, Hint };
  enum class ThemeType { NpcSingSeason, CorrosionSeason, RunSeason, AttackDefenseSeason, HugeSeason, ViolentSeason };
  int SeasonID = 0;
  std::string Title, Description, DescriptionDetail;
  std::optional<CoverModel> SeasonCover;
  ThemeType Theme = ThemeType::NpcSingSeason;  // changes the rules of its battles
  int64_t StartTs = 0, EndTs = 0;
  std::vector<VSRankRewardModel> RankRewards;
  std::optional<VSRecordModel> Record;
  std::optional<VSSeasonOpenCondition> OpenCondition;
  std::optional<VSPrevSeason> PrevSeason;
  std::optional<VSRankDiffModel> RankDiff;
  int StarShield = 0;  // each takes the place of a lost star
  std::optional<VSStarBoosterModel> StarBoost;
  bool PrivateRoom = false;                     // may players open some?
  std::optional<int> ActivePoint, LotteryCost;  // points of its tasks; what a turn of the wheel costs
  std::optional<HintStatus> TaskStatus;
  std::string CollectionID, KeepsakeTasksID;
  std::string LastMatch;  // as sent
  platform::Json Told;    // the whole reply, for Seasons::Told

  bool IsOpen() const { return !OpenCondition || OpenCondition->CurrentRound >= OpenCondition->NeedRound; }
  const std::string& LastMatchID() const;
  void Json(platform::JsonFields& f);
};

}  // namespace game
