#pragma once
// Tasks: daily, weekly, seasonal, of passes and sign-ins.

#include "models/reward.h"

namespace game {

enum class TaskRewardStatus { Unknown = -1, Incomplete, CompleteNotReceived, Received };

struct TaskModel {
  std::string Tid, Desc;
  int Type = 0;
  int Target = 0, Finish = 0;  // the progress needed and made
  game::Rewards Rewards;
  TaskRewardStatus Status = TaskRewardStatus::Incomplete;
  int NeedAd = 0;  // advertisements to watch before it pays
  bool NeedProgress = false;
  std::optional<KeepsakeModel> Keepsake;
  std::optional<int64_t> ProgressionExpiration;  // server time, ms
  bool IsPremium = false;                        // of a pass; set by its screen

  const RewardModel* GetReward() const { return Rewards.empty() ? nullptr : &Rewards.front(); }
  void Json(platform::JsonFields& f);
};

struct BattleActivePointTaskModel {
  enum class TaskType { Unknown, Daily, Weekly, Season };
  struct SingleTaskModel {
    std::vector<std::vector<TaskModel>> TaskModels;  // in groups
    int64_t Expiration = -1;
    bool CheckAnyCompleteButNotReceived() const;
    void Json(platform::JsonFields& f);
  };
  std::shared_ptr<SingleTaskModel> DailyTaskModels, WeeklyTaskModels, SeasonTaskModels, SignInTaskModels;

  bool TasksReady() const { return DailyTaskModels || WeeklyTaskModels || SeasonTaskModels; }
  bool SignInReady() const { return SignInTaskModels != nullptr; }
  bool CheckAnyTaskCompleteButNotReceived() const;  // sign-ins don't count
  void Json(platform::JsonFields& f);
};

}  // namespace game
