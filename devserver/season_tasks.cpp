// What a season asks of the player besides its ladder: tasks that pay season points, and keepsakes for those who stay.

#include "devserver/belongings.h"
#include "devserver/mailbox.h"
#include "devserver/once.h"
#include "devserver/periods.h"
#include "devserver/season.h"
#include "devserver/task_chains.h"
#include "devserver/wheel.h"

namespace game::devserver {
namespace {

const std::vector<TaskChain> kDaily = {
    {"day_match", "Sing against somebody", Counts::Matches, {{1, "season_point 10"}}},
    {"day_win", "Win matches", Counts::MatchesWon, {{1, "season_point 20"}}},
    {"day_perfect", "Hit notes perfectly", Counts::Perfects, {{100, "season_point 10"}}}};
const std::vector<TaskChain> kWeekly = {
    {"week_match", "Sing against somebody", Counts::Matches, {{10, "season_point 40"}}},
    {"week_win", "Win matches", Counts::MatchesWon, {{5, "season_point 60"}}}};
const std::vector<TaskChain> kSeason = {
    {"win",
     "Win matches",
     Counts::MatchesWon,
     {{3, "season_point 40"}, {10, "season_point 80"}, {25, "season_point 120"}, {50, "season_point 200"}}},
    {"combo",
     "Sing without a miss",
     Counts::FullCombos,
     {{1, "season_point 30"}, {5, "season_point 60"}, {15, "season_point 100"}}},
    {"songs", "Sing different songs", Counts::Songs, {{3, "season_point 30"}, {7, "season_point 60"}}}};

// A keepsake of the season comes with the last step. By season.
const std::vector<TaskChain> kKeepsakes[] = {
    {{"sign_lamp",
      "Win matches",
      Counts::MatchesWon,
      {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_lamp"}}},
     {"sign_anchor", "Hit notes perfectly", Counts::Perfects, {{1000, "diamond 30"}, {4000, "keepsake sign_anchor"}}}},
    {{"sign_flame",
      "Win matches",
      Counts::MatchesWon,
      {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_flame"}}},
     {"sign_umbrella",
      "Hit notes perfectly",
      Counts::Perfects,
      {{1000, "diamond 30"}, {4000, "keepsake sign_umbrella"}}}},
    {{"sign_tram",
      "Win matches",
      Counts::MatchesWon,
      {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_tram"}}},
     {"sign_wheel", "Hit notes perfectly", Counts::Perfects, {{1000, "diamond 30"}, {4000, "keepsake sign_wheel"}}}},
    {{"sign_cup", "Win matches", Counts::MatchesWon, {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_cup"}}},
     {"sign_wave", "Hit notes perfectly", Counts::Perfects, {{1000, "diamond 30"}, {4000, "keepsake sign_wave"}}}},
    {{"sign_moon",
      "Win matches",
      Counts::MatchesWon,
      {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_moon"}}},
     {"sign_horn", "Hit notes perfectly", Counts::Perfects, {{1000, "diamond 30"}, {4000, "keepsake sign_horn"}}}},
    {{"sign_bell",
      "Win matches",
      Counts::MatchesWon,
      {{5, "diamond 30"}, {20, "ticket 1"}, {40, "keepsake sign_bell"}}},
     {"sign_gull", "Hit notes perfectly", Counts::Perfects, {{1000, "diamond 30"}, {4000, "keepsake sign_gull"}}}}};

struct SeasonTasks {
  static constexpr const char* kKept = "season_tasks";
  Periods<Progress> day, week, season;
  Periods<int> points;
  int64_t counted = 0;  // the season whose points the player's belongings have
  void Json(JsonFields& f) { f("day", day)("week", week)("season", season)("points", points)("counted", counted); }
};
struct Running {
  Progress &day, &week, &season;
};

Running TasksOf(const Request& request) {
  SeasonTasks& mine = request.Mine<SeasonTasks>();
  const int season = SeasonOf(request).number;
  int& points = request.Mine<Belongings>().counts["season_point"];
  if (mine.counted == 0) mine.counted = mine.season.periods.empty() ? season : mine.season.periods.front().number;
  if (mine.counted != season) {
    mine.points.Of(mine.counted) = points;
    points = mine.points.Of(season);
    mine.counted = season;
  }
  return {mine.day.Of(SpanOf(request).number), mine.week.Of(SpanOf(request, kWeek).number), mine.season.Of(season)};
}

const std::vector<TaskChain>& KeepsakesOf(const Request& request) {
  return OfSeason(kKeepsakes, SeasonOf(request).number);
}

BattleActivePointTaskModel Describe(const Request& request) {
  const Running mine = TasksOf(request);
  BattleActivePointTaskModel all;
  all.DailyTaskModels = Describe(request, mine.day, kDaily, SpanOf(request).end);
  all.WeeklyTaskModels = Describe(request, mine.week, kWeekly, SpanOf(request, kWeek).end);
  all.SeasonTaskModels = Describe(request, mine.season, kSeason, SeasonOf(request).end);
  return all;
}

const Route list("GET", "/korvandel/battle/activity/tasks", [](const Request& request) {
  if (const Activity* other = Activity::Find(request.Query("activity_id"))) return Ok(other->tasks(request));
  return Ok(platform::WriteJson(Describe(request)));
});

std::optional<Trade> ClaimTask(const Request& request, const std::string& tid) {
  const Running mine = TasksOf(request);
  const std::pair<Progress*, const std::vector<TaskChain>*> groups[] = {
      {&mine.day, &kDaily}, {&mine.week, &kWeekly}, {&mine.season, &kSeason}};
  for (const auto& [progress, chains] : groups)
    for (const TaskChain& chain : *chains)
      if (const auto rewards = Claim(request, *progress, chain, tid)) return Trade{*rewards};
  return std::nullopt;
}

const Order claim("/korvandel/battle/activity/reward", [](const Request& request) {
  TasksOf(request);  // points of the last season are gone
  const std::string id = request.body["id"].String();
  const auto kind = ClaimKind(request.body["type"].Int());
  if (request.body["season_id"].Int() != SeasonOf(request).id) return Refuse(29, "This season is over.");
  const Activity* other = Activity::Find(request.body["activity_id"].String());
  std::optional<Trade> trade;
  if (other) trade = other->claim(request, kind, id);
  else trade = kind == ClaimKind::Task ? ClaimTask(request, id) : TradeAtWheel(request, kind, id);
  if (!trade) return Refuse(29, "There is nothing to claim.");
  return Ok(Json::Object{{"rewards", Give(request, trade->rewards)}, {"pid", trade->pid}, {"cost", trade->cost}});
});

const SeasonPart points([](const Request& request, Json& season) {
  const bool waiting = Describe(request).CheckAnyTaskCompleteButNotReceived();
  season.Set("active_point", request.Mine<Belongings>().counts["season_point"]).Set("task_status", waiting ? 1 : 0);
  season.Set("keepsake_tasks_id", std::to_string(SeasonOf(request).id));
});

const Route keepsakes("GET", "/korvandel/battle/keepsake/tasks", [](const Request& request) {
  const Progress& season = TasksOf(request).season;
  Json chains = Json::Array{};
  for (const TaskChain& chain : KeepsakesOf(request)) {
    std::vector<TaskModel> tasks = Describe(request, season, chain);
    for (TaskModel& task : tasks) {
      task.Type = 2;
      task.Keepsake = KeepsakeModel{chain.id};
    }
    chains.Add(platform::WriteJson(tasks));
  }
  return Ok(Json::Object{{"tasks", chains}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  const Running mine = TasksOf(request);
  for (Progress* progress : {&mine.day, &mine.week, &mine.season}) progress->Take(play);
  for (const TaskChain& chain : KeepsakesOf(request))  // nobody has to claim these
    for (const TaskChain::Step& step : chain.steps)
      if (mine.season.Of(chain.what) >= step.target && mine.season.claimed.emplace(chain.IdOf(step), true).second)
        SendMail(request, MailLook::Plain, {step.prize});
});

}  // namespace
}  // namespace game::devserver
