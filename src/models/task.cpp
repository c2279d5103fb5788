#include "models/task.h"

#include <algorithm>
#include <array>

namespace game {

void TaskModel::Json(platform::JsonFields& f) {
  f.Vital("tid", Tid)("type", Type)("target", Target)("finish", Finish)("rewards", Rewards);
  f("status", Status)("need_ad", NeedAd)("desc", Desc)("need_progress", NeedProgress)("keepsake", Keepsake);
  f("progression_expiration", ProgressionExpiration);
}

bool BattleActivePointTaskModel::SingleTaskModel::CheckAnyCompleteButNotReceived() const {
  return std::ranges::any_of(TaskModels, [](const auto& group) {
    return std::ranges::find(group, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status) != group.end();
  });
}

bool BattleActivePointTaskModel::CheckAnyTaskCompleteButNotReceived() const {
  return std::ranges::any_of(std::array{DailyTaskModels, WeeklyTaskModels, SeasonTaskModels},
                             [](const auto& tasks) { return tasks && tasks->CheckAnyCompleteButNotReceived(); });
}

void BattleActivePointTaskModel::Json(platform::JsonFields& f) {
  f("daily", DailyTaskModels)("weekly", WeeklyTaskModels)("season", SeasonTaskModels);
  f("signin", SignInTaskModels);
}

void BattleActivePointTaskModel::SingleTaskModel::Json(platform::JsonFields& f) {
  f("tasks", TaskModels)("expiration", Expiration);
}

}  // namespace game
