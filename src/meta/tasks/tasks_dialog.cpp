// The dialog of the periodic tasks, its button at home, and the moment when it comes by itself.

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "meta/tasks/days.h"
#include "meta/tasks/milestone_bar.h"
#include "meta/tasks/periodic_tasks.h"
#include "meta/tasks/task_rows.h"
#include "platform/ui/controls.h"
#include "shell/places.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kPause = 60'000;    // ms between two looks for a new day
constexpr int kPointsRun = 1200;  // ms, before their prizes cover them

Task<Rewards> Claim(std::string tid, PeriodicTaskType type) {
  Tracker::Send(type == PeriodicTaskType::Daily ? "v2_home_loop_daily_quest" : "v2_home_loop_weekly_quest",
                "click_acquire_reward");
  Rewards got = co_await PeriodicTasks::Instance().Claim(std::move(tid), type);
  if (!got.empty()) co_await UnscaledDelay(kPointsRun);
  co_return got;
}
constexpr TaskKind kDaily{"short", RewardType::DailyActivePoint,
                          [](std::string tid) { return Claim(std::move(tid), PeriodicTaskType::Daily); }};
constexpr TaskKind kWeekly{"short", RewardType::WeeklyActivePoint,
                           [](std::string tid) { return Claim(std::move(tid), PeriodicTaskType::Weekly); }};

Task<> ClaimDay(TaskModel day, const char* event) {
  Tracker::Send(event, "click_acquire_reward");
  co_await ShowRewardsTogether(co_await PeriodicTasks::Instance().Claim(day.Tid, PeriodicTaskType::SignIn));
}

class TasksPage : public View {
 public:
  void Show(const TaskKind& kind, const PeriodTasks& period, std::string title) {
    tasks->Show({{&kind, period.points, period.expiration, std::move(title)}});
    running.Cancel();  // it would end with what it began with
    running = Run(Milestones(period.rewards));
  }

 private:
  Task<> Run(Milestones now) {
    if (!std::exchange(begun, true)) bar->Show(now);
    if (bar->Progress() < now.progress) co_await bar->RunTo(now.progress);
    bar->Show(now);
  }

  MilestoneBar* bar = Open<MilestoneBar>(ui("bar"));
  TaskList* tasks = platform::Open<TaskList>(ui("tasks"));
  bool begun = false;
  Task<> running;
};

class TasksDialog : public BaseDialog {
 public:
  const std::shared_ptr<bool> closed = std::make_shared<bool>(false);  // by its own button; asked when it is gone

  void OpenWhereSomethingWaits() {
    const char* const dots[] = {"tasks/signin", "tasks/daily", "tasks/weekly"};
    for (int tab = 0; tab < 3; ++tab)
      if (RedDots::Instance().Get(dots[tab]) > 0) return Toggle(tabs.Child(tab)).Set(true);
  }

 private:
  void Created() override {
    closeButton.OnClick([this] { *closed = true; });
    PeriodicTasks::Instance().Now.Subscribe(this, [this](const PeriodicTaskList& now) {
      const char* event =
          now.signin.kind == SignInDays::Kind::Newbie ? "v2_home_beginner_check_in" : "v2_home_loop_check_in";
      days->Show(now.signin.tasks, [=](const TaskModel& day) { return ClaimDay(day, event); });
      daily->Show(kDaily, now.daily, I18N::Text("tasks_daily"));
      weekly->Show(kWeekly, now.weekly, I18N::Text("tasks_weekly"));
    });
    PairTabs(tabs, pages, [](int tab) {
      const bool newbie = PeriodicTasks::Instance().Now->signin.kind == SignInDays::Kind::Newbie;
      const char* const events[] = {newbie ? "v2_home_beginner_check_in" : "v2_home_loop_check_in",
                                    "v2_home_loop_daily_quest", "v2_home_loop_weekly_quest"};
      Tracker::Send(events[tab], "enter");
    });
  }

  Object tabs = ui("tabs"), pages = ui("pages");
  DaysView* days = Open<DaysView>(ui("signin"));
  TasksPage* daily = Open<TasksPage>(ui("daily"));
  TasksPage* weekly = Open<TasksPage>(ui("weekly"));
};

TasksDialog* Open() {
  auto* dialog = DialogManager::GetDialog<TasksDialog>();
  dialog->OpenWhereSomethingWaits();
  dialog->ShowWithOKSE();
  return dialog;
}

Task<> OpenAnew() {
  if (co_await PeriodicTasks::Instance().Refresh()) Open();
}

// --- at home ---

class TasksButton : public View {
  void Created() override {
    Button(object).SetTask(OpenAnew);
    Watch();
  }
  // Only while the player is here: a song needs no new tasks.
  Task<> Watch() {
    while (true) {
      co_await Until([] { return PeriodicTasks::Instance().Old(); });
      PeriodicTasks::Instance().Fetch();
      co_await Delay(kPause);
    }
  }
};
const AddOn kButton(AddOn::Home, 10, [](Object row) { platform::Open<TasksButton>(row); });

bool SomethingWaits() { return RedDots::Instance().Get("tasks") > 0; }

// Once in each period. After a slow start the tasks are still on their way.
bool Due() {
  return (SomethingWaits() || PeriodicTasks::Instance().Fetching()) &&
         HintTagHelper::CurrentModel.periodicSigninTaskExpirationTimestamp < AppState::ServerTime();
}
Task<bool> ShowOnce() {
  co_await Until([] { return !PeriodicTasks::Instance().Fetching(); });
  if (!SomethingWaits() || !co_await PeriodicTasks::Instance().Refresh()) co_return true;
  co_await UntilNoDialog();
  HintTagHelper::CurrentModel.periodicSigninTaskExpirationTimestamp = PeriodicTasks::Instance().Now->refresh_ts;
  TasksDialog* dialog = Open();
  const auto closed = dialog->closed;
  co_await dialog->WaitForDismiss();
  co_return *closed;
}
const Popup kPopup(Popup::Tasks, 1, {.due = Due, .show = ShowOnce, .plays = 1, .after_songs = false});

}  // namespace

void ShowTasks() { OpenAnew(); }

}  // namespace game
