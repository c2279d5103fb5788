#include "versus/seasons/season_points.h"

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "models/season.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/season.h"

namespace game {
namespace {

struct KeepsakeTasks {
  std::vector<std::vector<TaskModel>> tasks;
  void Json(JsonFields& f) { f("tasks", tasks); }
};

ItemLook PointsLook(const RewardModel& reward) {
  return {.name = I18N::Text("season_points"), .drawing = "DrawnPoints", .count = reward.Quantity};
}
Value<int>& Points() { return SeasonPoints::Instance().points; }
const RewardKind kPoints(RewardType::ActivePoint, PointsLook,
                         [](const RewardModel& reward) { Points() = Points() + reward.Quantity.value_or(0); });
const Currency kCurrency(PType::SeasonActivePoint, Points,
                         [](int) { Prompt::Alert(I18N::Text("season_points_missing")); });

}  // namespace

SeasonPoints::SeasonPoints() {
  Seasons::Fetched.Subscribe(this, [this] { Read(); });
  points.Subscribe(this, [this](int) { ShowDots(); });
  Read();
}

Task<bool> SeasonPoints::Load() {
  co_return co_await ExceptionHelper::ManualRetry([this] { return Fetch(); });
}

Task<std::optional<Receipt>> SeasonPoints::Claim(Kind kind, std::string id, int cost) {
  auto got =
      co_await Purse::Instance().Post({.path = "/korvandel/battle/activity/reward",
                                       .body = Json::Object{{"season_id", AppState::SeasonID()},
                                                            {"type", static_cast<int>(kind)},
                                                            {"id", std::move(id)},
                                                            {"cost", cost},
                                                            {"active_type", static_cast<int>(RewardType::ActivePoint)}},
                                       .price = {PType::SeasonActivePoint, cost}});
  if (got) Refresh();
  co_return got;
}

void SeasonPoints::Read() {
  const VSSeasonModel* season = AppState::Season.get();
  points = season ? season->ActivePoint.value_or(0) : 0;
  RedDots::Instance().Set("versus/points/tasks",
                          season && season->TaskStatus == VSSeasonModel::HintStatus::Hint ? 1 : 0);
  ShowDots();
}
void SeasonPoints::ShowDots() {
  const VSSeasonModel* season = AppState::Season.get();
  const bool enough = season && season->LotteryCost && points >= *season->LotteryCost && !rewards.HasExtra();
  RedDots::Instance().Set("versus/points/boards", enough ? 1 : 0);
}

Task<> SeasonPoints::Fetch() {
  const Params season{{"season_id", std::to_string(AppState::SeasonID())}};
  tasks = co_await NetworkHelper::TrySimpleGetRequestAsync<BattleActivePointTaskModel>(
      "/korvandel/battle/activity/tasks", season);
  rewards = co_await NetworkHelper::TrySimpleGetRequestAsync<BattleActiveRewardsModel>(
      "/korvandel/battle/activity/rewards", season);
  const std::string list = AppState::Season ? AppState::Season->KeepsakeTasksID : "";
  keepsakes.clear();
  if (!list.empty())
    keepsakes = (co_await NetworkHelper::TrySimpleGetRequestAsync<KeepsakeTasks>("/korvandel/battle/keepsake/tasks",
                                                                                 {{"id", list}}))
                    .tasks;
  RedDots::Instance().Set("versus/points/tasks", tasks.CheckAnyTaskCompleteButNotReceived() ? 1 : 0);
  ShowDots();
  Changed();
}
Task<> SeasonPoints::Refresh() {
  try {
    co_await Fetch();
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace game
