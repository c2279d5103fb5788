// Tasks and passes: their rules, and a claim against the server.

#include "devserver/belongings.h"
#include "foundation/red_dot.h"
#include "foundation/singleton_mono.h"
#include "meta/tasks/first_days.h"
#include "meta/tasks/periodic_tasks.h"
#include "meta/tasks/task_rows.h"
#include "models/milestones.h"
#include "net/udid_manager.h"
#include "platform/run/steps.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/result_reports.h"
#include "shell/user_info_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using enum TaskRewardStatus;

TEST(Milestones, LieBetweenTheirTargets) {
  const int targets[] = {100, 250, 450};
  const struct {
    int total, reached, from, to;
  } cases[] = {{0, 0, 0, 100},     {99, 0, 0, 100},    {100, 1, 100, 250},
               {449, 2, 250, 450}, {450, 3, 250, 450}, {900, 3, 250, 450}};
  for (const auto& c : cases) {
    const Step step = StepAt(targets, c.total);
    EXPECT_EQ(std::tuple(step.reached, step.from, step.to), std::tuple(c.reached, c.from, c.to)) << c.total;
  }
  EXPECT_EQ(StepAt({}, 5).to, 0);
}

TEST(Milestones, AreReachedOnce) {
  Milestones chain({{.Target = 5, .Status = Received}, {.Target = 15}, {.Target = 30, .Finish = 7}});
  EXPECT_EQ(chain.progress, 7);
  EXPECT_EQ(chain.Next()->Target, 15);
  EXPECT_EQ(chain.Part(1).Target, 10);
  EXPECT_EQ(chain.Part(1).Finish, 2);
  EXPECT_EQ(chain.Part(2).Finish, 0);
  chain.Reach(15, CompleteNotReceived);
  EXPECT_EQ(chain.tasks[0].Status, Received);
  EXPECT_EQ(chain.tasks[1].Status, CompleteNotReceived);
  EXPECT_EQ(chain.tasks[2].Status, Incomplete);
  EXPECT_EQ(Current(chain.tasks)->Target, 15);
}

TEST(TaskRows, ShowWhatPaysFirst) {
  const std::vector<TaskModel> tasks{{.Tid = "r", .Status = Received},
                                     {.Tid = "i"},
                                     {.Tid = "c", .Status = CompleteNotReceived},
                                     {.Tid = "?", .Status = Unknown}};
  std::string order;
  for (const TaskRow& row : Rows({{nullptr, tasks}, {nullptr, tasks}})) order += (row.first ? " " : "") + row.task.Tid;
  EXPECT_EQ(order, " ci ci r r");
}

class PeriodicTasksOfAPlayer : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(tasks().Fetch());
  }
  static PeriodicTasks& tasks() { return PeriodicTasks::Instance(); }
  static int Dot(const char* name) { return RedDots::Instance().Get(name); }
};

TEST_F(PeriodicTasksOfAPlayer, PayOnceAndAreNewTheNextDay) {
  EXPECT_EQ(Dot("tasks/signin"), 1);
  const int diamonds = UserInfoManager::Instance().diamond;
  const std::string first = tasks().Now->signin.tasks[0].Tid;
  EXPECT_EQ(Await(tasks().Claim(first, PeriodicTaskType::SignIn)).size(), 1u);
  EXPECT_GT(UserInfoManager::Instance().diamond, diamonds);
  EXPECT_EQ(Dot("tasks"), 0);
  EXPECT_EQ(server.Served("/korvandel/task/period/list").size(), 1u);  // what it did is known without asking

  server.Later(devserver::kDay);
  Await(tasks().Fetch());
  EXPECT_EQ(Dot("tasks/signin"), 1);
}

TEST_F(PeriodicTasksOfAPlayer, CountTheirPointsAtOnce) {
  const Json report = Json::Object{{"sid", "hello_harbour-1"}, {"client_id", "r1"}, {"blood", 9}, {"progress", 100}};
  ASSERT_TRUE(Await(ResultReports::Send(report)));
  ASSERT_TRUE(FramesUntil([] { return Dot("tasks/daily") > 0; }));  // the play was counted
  const Rewards got = Await(tasks().Claim(tasks().Now->daily.points[0].Tid, PeriodicTaskType::Daily));
  for (const RewardModel& reward : got) EXPECT_NE(reward.Type, RewardType::DailyActivePoint);
  const int counted = Milestones(tasks().Now->daily.rewards).progress;
  EXPECT_GT(counted, 0);
  Await(tasks().Fetch());
  EXPECT_EQ(Milestones(tasks().Now->daily.rewards).progress, counted);
}

TEST_F(PeriodicTasksOfAPlayer, KnowAPlayCountedWhileTheyWereFetched) {
  server.Fail("/korvandel/task/period/list", {.delay = 0.3});
  const Task<> fetch = tasks().Fetch();
  ASSERT_TRUE(FramesUntil([&] { return server.Served("/korvandel/task/period/list").size() == 2; }));
  const Json report = Json::Object{{"sid", "hello_harbour-1"}, {"client_id", "r1"}, {"blood", 9}, {"progress", 100}};
  ASSERT_TRUE(Await(ResultReports::Send(report)));
  Await(fetch);
  EXPECT_EQ(Dot("tasks/daily"), 1);
}

TEST_F(PeriodicTasksOfAPlayer, EndTheirFirstDaysWithTheSeventh) {
  FirstDays& first = FirstDays::Instance();
  for (int day = 0; day < 7; ++day) {
    server.Later(devserver::kDay);
    server.Fail("/korvandel/task/signin", {.times = 3, .status = 500});
    Await(first.Load());
    EXPECT_TRUE(first.Ready && first.New && !FirstDays::Over) << day;
    EXPECT_EQ(Await(first.Claim(first.Now->tasks[day])).size(), 1u);
  }
  for (const int64_t later : {int64_t{0}, devserver::kDay}) {
    server.Later(later);
    Await(first.Load());
    EXPECT_TRUE(!first.Ready && !first.New && FirstDays::Over) << later;
  }
}

class BattlePassOfAPlayer : public PeriodicTasksOfAPlayer {
 protected:
  void SetUp() override {
    PeriodicTasksOfAPlayer::SetUp();
    SetScreenSize({1080, 1920});
    server.Do([this] { server.Account(UDIDManager::AUID()).Of<devserver::Belongings>().counts["diamond"] = 1000; });
    Await(UserInfoManager::Instance().FetchAsync());
    OpenAddOns(AddOn::Name, Object::Make("home"));
    Purse::Doubt();  // fetches it
  }
  void TearDown() override {
    ClearWorld();
    SingletonMonoHelper::DestroyAllInstance();
    PeriodicTasksOfAPlayer::TearDown();
  }
  static void Sing(const char* id) {
    const Json report = Json::Object{{"sid", "hello_harbour-1"}, {"client_id", id}, {"blood", 9}, {"progress", 100}};
    ASSERT_TRUE(Await(ResultReports::Send(report)));
  }
  static bool Shows(const char* place, const std::string& text) {
    return FramesUntil([=] { return Text(FindVisible(place)).Get() == text; });
  }
};

TEST_F(BattlePassOfAPlayer, MovesWithEachSongAndCostsWhatWasAgreedTo) {
  const auto diamonds = [] { return UserInfoManager::Instance().diamond.Get(); };
  const int before = diamonds();
  ASSERT_TRUE(Shows("PassBar/progress/count", "0 / 20"));
  Sing("r1");
  ASSERT_TRUE(Shows("PassBar/progress/count", "2 / 20"));

  Do("tap PassBar; tap buyButton; wait SimpleAlertDialog");
  Sing("r2");  // its points come while the player reads the price
  server.Fail("/korvandel/task/battle/exchange", {.drop = true});
  Do("tap SimpleAlertDialog/panel/doneButton; sleep 0.5; tap SimpleAlertDialog/panel/doneButton;"
     "tap ErrorDialog/panel/doneButton");
  ASSERT_TRUE(Shows("PassDialog/body/header/PassLamp/level", "1"));
  EXPECT_EQ(diamonds(), before - (20 - 2 * 2) * 3);

  Do("tap levels/0/free; tap GetRewardDialog/panel/doneButton");
  EXPECT_EQ(diamonds(), before - (20 - 2 * 2) * 3 + 10);
  Do("tap PassDialog/body/closeButton");
}

TEST_F(BattlePassOfAPlayer, IsFollowedByTheNextThoughTheServerIsLate) {
  Sing("r1");
  ASSERT_TRUE(Shows("PassBar/progress/count", "2 / 20"));
  constexpr int64_t kLength = 28 * devserver::kDay;
  const Scope clock([before = AppState::ServerTime] { AppState::ServerTime = before; });
  AppState::ServerTime = [before = AppState::ServerTime] { return before() + kLength; };
  ASSERT_TRUE(FramesUntil([&] { return server.Served("/korvandel/task/battle").size() >= 2; }));
  server.Later(kLength);
  const Scope pace([before = frame_length] { frame_length = before; });
  frame_length = 0.2;
  EXPECT_TRUE(Shows("PassBar/progress/count", "0 / 20"));
}

class TasksDialogOfAPlayer : public BattlePassOfAPlayer {};

TEST_F(TasksDialogOfAPlayer, ShowsTheNewDayThatBeginsWhileItsPointsRun) {
  ShowTasks();
  Do("wait TasksDialog; tap dailyTab");
  const PeriodicTaskList today = tasks().Now;
  PeriodicTaskList yesterday = today;
  yesterday.daily.rewards.back().Finish = 40;
  tasks().Now = yesterday;
  Do("sleep 0.3");
  tasks().Now = today;
  Do("sleep 1.5");
  EXPECT_EQ(Text(FindVisible("total")).Get(), "0");
  Do("tap TasksDialog/panel/closeButton");
}

}  // namespace
}  // namespace game
