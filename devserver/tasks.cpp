// What brings players back: seven days of signing in, and tasks for each day and each week.

#include "devserver/belongings.h"
#include "devserver/home_socket.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/progress.h"
#include "models/task.h"

namespace game::devserver {
namespace {

struct Row {
  const char *tid, *desc;
  Counts what;
  int target;
  const char *points, *prize;
};
struct Milestone {
  int points;
  const char* prize;
};
struct Plan {
  int type;  // that of its claims
  int days;
  RewardType points;
  std::vector<Row> rows;
  std::vector<Milestone> milestones;
};
const Plan kPlans[] = {
    {2,
     1,
     RewardType::DailyActivePoint,
     {{"day_play", "Sing 1 song", Counts::Plays, 1, "daily_point 20", "diamond 5"},
      {"day_win", "Sing 3 songs to their end", Counts::Wins, 3, "daily_point 40", "diamond 10"},
      {"day_perfect", "Hit 150 notes perfectly", Counts::Perfects, 150, "daily_point 20", "diamond 5"},
      {"day_combo", "Sing a song without a miss", Counts::FullCombos, 1, "daily_point 20", "weekly_point 10"}},
     {{40, "diamond 10"}, {60, "diamond 15"}, {80, "diamond 25"}}},
    {3,
     kWeek,
     RewardType::WeeklyActivePoint,
     {{"week_win", "Sing 15 songs to their end", Counts::Wins, 15, "weekly_point 40", "diamond 30"},
      {"week_songs", "Sing 5 different songs", Counts::Songs, 5, "weekly_point 30", "diamond 20"},
      {"week_combo", "Sing 5 songs without a miss", Counts::FullCombos, 5, "weekly_point 30", "diamond 30"}},
     {{30, "diamond 30"}, {50, "ticket 1"}, {70, "diamond 80"}}},
};

const char* const kFirstDays[] = {"diamond 20",      "emoticon wow", "diamond 40",     "ticket 1",
                                  "box tram_ticket", "diamond 60",   "decor toy_ferry"};
const char* const kLaterDays[] = {"diamond 10", "diamond 15", "diamond 20", "diamond 25",
                                  "diamond 30", "diamond 35", "ticket 1"};

constexpr const char* kSignedIn = "signin";  // among what was claimed on a day
struct Period : Progress {
  int points = 0;
  void Json(JsonFields& f) {
    Progress::Json(f);
    f("points", points);
  }
};
struct Tasks {
  static constexpr const char* kKept = "tasks";
  Periods<Period> day, week;
  int round = 0, days = 0;  // of signing in
  int64_t signed_in = 0;    // the day of the last time
  void Json(JsonFields& f) { f("day", day)("week", week)("round", round)("days", days)("signed_in", signed_in); }
};

Period& PeriodOf(const Request& request, const Plan& plan) {
  Tasks& mine = request.Mine<Tasks>();
  return (plan.days == 1 ? mine.day : mine.week).Of(SpanOf(request, plan.days).number);
}

int Done(const Period& period, const Row& row) { return std::min(period.Of(row.what), row.target); }
TaskRewardStatus StatusOf(const Period& period, const Row& row) {
  if (period.claimed.contains(row.tid)) return TaskRewardStatus::Received;
  return Done(period, row) < row.target ? TaskRewardStatus::Incomplete : TaskRewardStatus::CompleteNotReceived;
}

Json Describe(const Request& request, const Plan& plan) {
  const Period& period = PeriodOf(request, plan);
  std::vector<TaskModel> points, milestones;
  for (const Row& row : plan.rows)
    points.push_back({.Tid = row.tid,
                      .Desc = row.desc,
                      .Target = row.target,
                      .Finish = Done(period, row),
                      .Rewards = {Prize(request, row.points), Prize(request, row.prize)},
                      .Status = StatusOf(period, row),
                      .NeedProgress = true});
  for (const Milestone& milestone : plan.milestones)
    milestones.push_back(
        {.Tid = "points_" + std::to_string(milestone.points),
         .Target = milestone.points,
         .Finish = period.points,
         .Rewards = {Prize(request, milestone.prize)},
         .Status = period.points < milestone.points ? TaskRewardStatus::Incomplete : TaskRewardStatus::Received});
  return Json::Object{{"point", platform::WriteJson(points)},
                      {"reward", platform::WriteJson(milestones)},
                      {"expiration", SpanOf(request, plan.days).end}};
}

// One more day each day that the player is here. After the seventh they begin anew, with smaller prizes.
Json SignIn(const Request& request, bool first_only = false) {
  Tasks& mine = request.Mine<Tasks>();
  const int64_t now = SpanOf(request).number;
  const bool clock_was_wrong = mine.signed_in > now + 2;
  const bool today = (mine.signed_in < now || clock_was_wrong) && !mine.day.Of(now).claimed.contains(kSignedIn);
  if (today && mine.days == 7) {
    ++mine.round;
    mine.days = 0;
  }
  const bool over = first_only && mine.round > 0;
  std::vector<TaskModel> days;
  for (int day = 1; day <= 7; ++day) {
    const char* prize = (mine.round == 0 || over ? kFirstDays : kLaterDays)[day - 1];
    auto status = TaskRewardStatus::Incomplete;
    if (day == mine.days + 1 && today) status = TaskRewardStatus::CompleteNotReceived;
    if (day <= mine.days || over) status = TaskRewardStatus::Received;
    days.push_back({.Tid = "signin_" + std::to_string(day),
                    .Target = day,
                    .Rewards = {PrizeFor(request, prize, status == TaskRewardStatus::Received)},
                    .Status = status});
  }
  return Json::Object{{"tasks", platform::WriteJson(days)}, {"signin_task_type", mine.round == 0 ? 0 : 1}};
}

std::optional<Rewards> ClaimDay(const Request& request, const std::string& tid) {
  const Json days = SignIn(request);
  for (const Json& day : days["tasks"].Items()) {
    const auto task = platform::FromJson<TaskModel>(day);
    if (task.Tid != tid || task.Status != TaskRewardStatus::CompleteNotReceived) continue;
    Tasks& mine = request.Mine<Tasks>();
    ++mine.days;
    mine.signed_in = SpanOf(request).number;
    mine.day.Of(mine.signed_in).claimed[kSignedIn] = true;
    return task.Rewards;
  }
  return std::nullopt;
}

// Adds the points to their period, and the prizes of the milestones that they reach to the rewards.
void Count(const Request& request, const Plan& plan, Rewards& rewards) {
  Period& period = PeriodOf(request, plan);
  const int before = period.points;
  for (const RewardModel& reward : rewards)
    if (reward.Type == plan.points) period.points += *reward.Quantity;
  for (const Milestone& milestone : plan.milestones)
    if (before < milestone.points && milestone.points <= period.points)
      rewards.push_back(Prize(request, milestone.prize));
}

std::optional<Rewards> Claim(const Request& request, const Plan& plan, const std::string& tid) {
  Period& period = PeriodOf(request, plan);
  for (const Row& row : plan.rows) {
    if (row.tid != tid || StatusOf(period, row) != TaskRewardStatus::CompleteNotReceived) continue;
    period.claimed[tid] = true;
    Rewards rewards{Prize(request, row.points), Prize(request, row.prize)};
    for (const Plan& counting : kPlans) Count(request, counting, rewards);
    return rewards;
  }
  return std::nullopt;
}

const Route list("GET", "/korvandel/task/period/list", [](const Request& request) {
  return Ok(Json::Object{{"signin", SignIn(request)},
                         {"daily", Describe(request, kPlans[0])},
                         {"weekly", Describe(request, kPlans[1])},
                         {"refresh_ts", SpanOf(request).end}});
});

const Order claim("/korvandel/task/period/reward", [](const Request& request) {
  const std::string tid = request.body["tid"].String();
  const int64_t type = request.body["type"].Int();
  std::optional<Rewards> rewards;
  if (type == 1) rewards = ClaimDay(request, tid);
  for (const Plan& plan : kPlans)
    if (plan.type == type) rewards = Claim(request, plan, tid);
  if (!rewards) return Refuse(29, "There is nothing to claim.");
  return Ok(Json::Object{{"rewards", Give(request, *rewards)}});
});

// A beginner's seven days, for the dialog that shows nothing else. They stay claimed when the later ones begin.
const Route signin("GET", "/korvandel/task/signin", [](const Request& request) { return Ok(SignIn(request, true)); });
const Order claim_day("/korvandel/task/signin/reward", [](const Request& request) {
  const auto rewards = ClaimDay(request, request.body["tid"].String());
  if (!rewards) return Refuse(29, "There is nothing to claim.");
  return Ok(Json::Object{{"reward", Give(request, *rewards)[size_t{0}]}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  bool completed = false;
  for (const Plan& plan : kPlans) {
    Period& period = PeriodOf(request, plan);
    const Period before = period;
    period.Take(play);
    for (const Row& row : plan.rows) completed = completed || StatusOf(before, row) != StatusOf(period, row);
  }
  if (completed)
    Say(*request.server, PlayerId(request.account), ServerPostAppHint,
        Json::Object{{"has_pending_periodic_task_reward", true}});
});

}  // namespace
}  // namespace game::devserver
