#include "meta/tasks/first_days.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "meta/tasks/days.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/purse.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr auto kDays = "/korvandel/task/signin", kReward = "/korvandel/task/signin/reward";

Task<> LoadSome(FirstDays& days) {
  co_await days.Load();
  if (days.Now->tasks.empty()) throw NoResponseException();
}

Task<> ClaimAndShow(TaskModel day) {
  co_await ShowRewards(co_await FirstDays::Instance().Claim(std::move(day)));
  FirstDays::Instance().Refresh();
}

class FirstDaysDialog : public BaseDialog {
  void Created() override {
    FirstDays::Instance().Now.Subscribe(this, [this](const SignInDays& now) { days->Show(now.tasks, ClaimAndShow); });
  }
  DaysView* days = Open<DaysView>(ui("days"));
};

Task<> OpenAnew() {
  if (co_await FirstDays::Instance().Refresh()) DialogManager::GetDialog<FirstDaysDialog>()->ShowWithOKSE();
}

}  // namespace

Task<> FirstDays::Load() {
  SignInDays loaded;
  for (const int pause : {100, 200, 300, 0}) {  // ms
    try {
      loaded = co_await Purse::Steady([] { return NetworkHelper::TrySimpleGetRequestAsync<SignInDays>(kDays); });
      break;
    } catch (const std::exception&) {}
    if (pause > 0) co_await Delay(pause);
  }
  if (loaded.tasks.empty()) co_return;
  const auto any = [&](TaskRewardStatus status) {
    return std::ranges::count(loaded.tasks, status, &TaskModel::Status) > 0;
  };
  New = any(TaskRewardStatus::CompleteNotReceived);
  Over = !New && !any(TaskRewardStatus::Incomplete);
  Ready = !Over;
  Now = std::move(loaded);
}

Task<bool> FirstDays::Refresh() {
  return ExceptionHelper::ManualRetry([this] { return LoadSome(*this); });
}

Task<Rewards> FirstDays::Claim(TaskModel day) {
  const auto got = co_await Purse::Instance().Post(
      {.path = kReward, .body = Json::Object{{"tid", day.Tid}, {"type", day.NeedAd > 0 ? 1 : 0}}, .must_tell = true});
  if (!got) co_return Rewards();
  if (got->rewards.empty()) DialogTool::ShowSimpleErrorDialog(std::make_exception_ptr(NoResponseException()));
  else Tracker::Send("v2_home_beginner_check_in", "click_acquire_reward");
  co_return got->rewards;
}

void ShowFirstDays() {
  Tracker::Send("v2_home_beginner_check_in", "enter");
  OpenAnew();
}

}  // namespace game
