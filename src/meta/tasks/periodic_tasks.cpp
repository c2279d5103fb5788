#include "meta/tasks/periodic_tasks.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "models/milestones.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/purse.h"
#include "shell/result_reports.h"

namespace game {
namespace {

constexpr auto kList = "/korvandel/task/period/list", kReward = "/korvandel/task/period/reward";

void FetchAnew() { PeriodicTasks::Instance().Fetch(); }

const BootStep kFirst(BootPhase::Player, [] {
  FetchAnew();
  Home().Received.Subscribe(&PeriodicTasks::Instance(), [](const Message& message) {
    if (message.type == WSMessageType::ServerPostAppHint) FetchAnew();
  });
  return Task<>();
});
const Scope kPlayed = ResultReports::Counted.Subscribe([](const auto&) { FetchAnew(); });
const Scope kUnsure = Purse::Doubt.On(0, FetchAnew);

// Points are counted where the tasks are; those of the other period show among the rewards.
const RewardKind kDailyPoints(RewardType::DailyActivePoint, [](const RewardModel& reward) {
  return ItemLook{.name = I18N::Text("points_of_the_day"), .drawing = "DrawnPoints", .count = reward.Quantity};
});
const RewardKind kWeeklyPoints(RewardType::WeeklyActivePoint, [](const RewardModel& reward) {
  return ItemLook{.name = I18N::Text("points_of_the_week"), .drawing = "DrawnPoints", .count = reward.Quantity};
});

Task<PeriodicTaskList> Ask() {
  co_return (co_await NetworkHelper::SimpleGetRequestAsync<PeriodicTaskList>(kList)).OrThrow();
}

int Waiting(const std::vector<TaskModel>& tasks) {
  return static_cast<int>(std::ranges::count(tasks, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status));
}

void AddPoints(PeriodTasks& period, const Rewards& rewards, RewardType type) {
  Milestones chain(std::move(period.rewards));
  int progress = chain.progress;
  for (const RewardModel& reward : rewards)
    if (reward.Type == type) progress += reward.Quantity.value_or(0);
  chain.Reach(progress, TaskRewardStatus::Received);
  period.rewards = std::move(chain.tasks);
}

}  // namespace

Task<> PeriodicTasks::Fetch() {
  if (loading_.Ended()) loading_ = Load();
  return loading_;
}

Task<> PeriodicTasks::Load() {
  Now = co_await Purse::Steady(Ask);
  ShowDots();
}

Task<bool> PeriodicTasks::Refresh() {
  return ExceptionHelper::ManualRetryWithServerExceptionHandling([this] { return Fetch(); });
}

bool PeriodicTasks::Old() const { return Now->refresh_ts > 0 && AppState::ServerTime() >= Now->refresh_ts; }

Task<Rewards> PeriodicTasks::Claim(std::string tid, PeriodicTaskType type) {
  const Json body = Json::Object{{"tid", tid}, {"type", std::to_string(static_cast<int>(type))}};
  auto got = co_await Purse::Instance().Post({.path = kReward, .body = body, .must_tell = true});
  if (!got) co_return Rewards();
  Count(tid, type, got->rewards);
  std::erase_if(got->rewards, [&](const RewardModel& reward) {
    return (type == PeriodicTaskType::Daily && reward.Type == RewardType::DailyActivePoint) ||
           (type == PeriodicTaskType::Weekly && reward.Type == RewardType::WeeklyActivePoint);
  });
  co_return std::move(got->rewards);
}

// As the server has done it. What the points have reached came with them.
void PeriodicTasks::Count(const std::string& tid, PeriodicTaskType type, const Rewards& rewards) {
  PeriodicTaskList now = Now;
  std::vector<TaskModel>* const lists[] = {&now.signin.tasks, &now.daily.points, &now.weekly.points};  // by type
  for (TaskModel& task : *lists[static_cast<int>(type) - 1])
    if (task.Tid == tid) task.Status = TaskRewardStatus::Received;
  AddPoints(now.daily, rewards, RewardType::DailyActivePoint);
  AddPoints(now.weekly, rewards, RewardType::WeeklyActivePoint);
  Now = std::move(now);
  ShowDots();
}

void PeriodicTasks::ShowDots() const {
  RedDots& dots = RedDots::Instance();
  dots.Set("tasks/signin", Waiting(Now->signin.tasks));
  dots.Set("tasks/daily", Waiting(Now->daily.points));
  dots.Set("tasks/weekly", Waiting(Now->weekly.points));
}

}  // namespace game
