// Lantern Night: the third week of a season. Its tasks pay wicks, which a paper mill and a lantern maker's stall take. The
// setting "festival" begins it now ("on"; "plain": without a dialog of its own), or ends it ("off").

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/config.h"
#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/festival.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/task_chains.h"
#include "devserver/wheel.h"

namespace game::devserver {
namespace {

constexpr const char* kId = "lantern_night";
constexpr int64_t kBegins = 14 * kDay, kEnds = 21 * kDay;  // from a season's start
constexpr int kDraw = 200;                                 // wicks; a battle's coins are about half as many

const std::vector<TaskChain> kDaily = {{"wick_play", "Sing 1 song", Counts::Plays, {{1, "wick 50"}}},
                                       {"wick_match", "Sing against somebody", Counts::Matches, {{2, "wick 75"}}}};
const std::vector<TaskChain> kWeekly = {
    {"wick_songs", "Sing different songs", Counts::Songs, {{3, "wick 100"}, {6, "wick 200"}}},
    {"wick_perfect", "Hit notes perfectly", Counts::Perfects, {{500, "wick 100"}, {2000, "wick 250"}}}};
constexpr const char* kDays[] = {"wick 50",  "emoticon good_luck", "wick 100", "shield 1",
                                 "wick 150", "ticket 1",           "wick 250"};

const Goods kExtra{"diamonds", "diamond 10", 200, 10};  // the mill's own, once it is empty
const PrizeStall kStall{{{"mill",
                          "The Paper Mill",
                          {"decor paper_gull", "diamond 20", "emoticon party", "diamond 10", "box lamp_string",
                           "diamond 10", "ticket 1", "diamond 30", "booster 1", "diamond 10"}}},
                        {{"lantern", "decor sky_lantern", 2000, 1},
                         {"border", "box street_lamp", 1200, 1},
                         kExtra,
                         {"shield", "shield 1", 400, 3}},
                        PType::EventActivePoint,
                        kDraw,
                        LotteryModelV2::LotteryType::SeasonLuckyLottery};

struct Visit {
  Progress week;
  std::map<std::string, Progress> days;  // by their numbers
  int signed_in = 0;
  int64_t last_day = 0;
  Wheel wheel;
  void Json(JsonFields& f) {
    f("week", week)("days", days)("signed_in", signed_in)("last_day", last_day)("wheel", wheel);
  }
};
struct Visits : Periods<Visit> {
  static constexpr const char* kKept = "festivals";
};
Visit& VisitOf(const Request& request) { return request.Mine<Visits>().Of(SeasonOf(request).number); }
Progress& Today(const Request& request) { return VisitOf(request).days[std::to_string(SpanOf(request).number)]; }

int64_t Start(const Request& request) { return SeasonOf(request).start + kBegins; }
int64_t End(const Request& request) {
  const int64_t end = SeasonOf(request).start + kEnds;
  return end > request.Now() ? end : request.Now() + kDay;  // one that was wished for
}

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (!FestivalRuns(request)) return;
  Today(request).Take(play);
  VisitOf(request).week.Take(play);
});

std::vector<TaskModel> SignIn(const Request& request) {
  const Visit& mine = VisitOf(request);
  const bool today = mine.last_day < SpanOf(request).number;
  std::vector<TaskModel> days;
  for (int day = 1; day <= static_cast<int>(std::size(kDays)); ++day) {
    TaskRewardStatus status = TaskRewardStatus::Incomplete;
    if (day <= mine.signed_in) status = TaskRewardStatus::Received;
    else if (day == mine.signed_in + 1 && today) status = TaskRewardStatus::CompleteNotReceived;
    days.push_back({.Tid = "lantern_day_" + std::to_string(day),
                    .Target = day,
                    .Finish = mine.signed_in,
                    .Rewards = {PrizeFor(request, kDays[day - 1], status == TaskRewardStatus::Received)},
                    .Status = status});
  }
  return days;
}

Json Tasks(const Request& request) {
  BattleActivePointTaskModel all;
  if (request.Query("type") == "2") {
    all.SignInTaskModels = std::make_shared<BattleActivePointTaskModel::SingleTaskModel>();
    all.SignInTaskModels->Expiration = SpanOf(request).end;
    for (const TaskModel& day : SignIn(request)) all.SignInTaskModels->TaskModels.push_back({day});
  } else {
    all.DailyTaskModels = Describe(request, Today(request), kDaily, SpanOf(request).end);
    all.WeeklyTaskModels = Describe(request, VisitOf(request).week, kWeekly, End(request));
  }
  return platform::WriteJson(all);
}

Json Prizes(const Request& request) {
  const Wheel& mine = VisitOf(request).wheel;
  BattleActiveRewardsModel all;
  std::vector<CommonGoodsModel> goods = DescribeGoods(request, kStall, mine);
  if (request.Query("type") == "2") {
    all.ExchangeGoods = std::move(goods);
  } else {
    all.LotteryModels = DescribeBoards(request, kStall, mine);
    all.ShopGoods = {{*std::ranges::find(goods, kExtra.id, &CommonGoodsModel::GID)}};
  }
  return platform::WriteJson(all);
}

std::optional<Trade> ClaimTask(const Request& request, const std::string& tid) {
  Visit& mine = VisitOf(request);
  for (const TaskModel& day : SignIn(request)) {
    if (day.Tid != tid || day.Status != TaskRewardStatus::CompleteNotReceived) continue;
    ++mine.signed_in;
    mine.last_day = SpanOf(request).number;
    return Trade{day.Rewards};
  }
  for (const auto& [progress, chains] : {std::pair(&Today(request), &kDaily), {&mine.week, &kWeekly}})
    for (const TaskChain& chain : *chains)
      if (const auto rewards = Claim(request, *progress, chain, tid)) return Trade{*rewards};
  return std::nullopt;
}

const Activity kActivity{kId, Tasks, Prizes,
                         [](const Request& request, ClaimKind kind, const std::string& id) -> std::optional<Trade> {
                           Wheel& wheel = VisitOf(request).wheel;
                           if (!FestivalRuns(request)) return std::nullopt;
                           if (kind == ClaimKind::Task) return ClaimTask(request, id);
                           if (kind == ClaimKind::Draw) return DrawBoard(request, kStall, wheel, id);
                           return BuyGoods(request, kStall, wheel, id);
                         }};

const SeasonPart entry([](const Request& request, Json& season) {
  if (!FestivalRuns(request)) {
    if (request.Now() < Start(request))
      season.Set("next_activity", Json::Object{{"activity_id", kId}, {"open_ts", Start(request)}});
    return;
  }
  constexpr int kWheelTasksAndDays = 3;
  const auto waits = [](const TaskModel& task) { return task.Status == TaskRewardStatus::CompleteNotReceived; };
  const bool day = std::ranges::any_of(SignIn(request), waits);
  const bool task = Describe(request, Today(request), kDaily, 0)->CheckAnyCompleteButNotReceived() ||
                    Describe(request, VisitOf(request).week, kWeekly, 0)->CheckAnyCompleteButNotReceived();
  season.Set("activity", Json::Object{{"type", kWheelTasksAndDays},
                                      {"activity_id", kId},
                                      {"active_point", request.Mine<Belongings>().counts["event_point"]},
                                      {"task_status", task ? 1 : 0},
                                      {"lottery_cost", NextPrice(kStall, VisitOf(request).wheel, {kExtra})},
                                      {"signin_status", day ? 1 : 0},
                                      {"introduce_close_ts", Start(request) + kDay},
                                      {"close_ts", End(request)}});
});

Json Bundle(const Request& request) { return platform::WriteJson(BundleOf(request, std::string("festivals/") + kId)); }

const ConfigSection look("holiday_activity", [](const Request& request) {
  const auto window = [&](const char* name) { return Json::Object{{"name", name}, {"android", Bundle(request)}}; };
  Json look = Json::Object{{"entry_cover", platform::WriteJson(Painted(request, kId))},
                           {"entry_title", "Lantern Night"},
                           {"entry_title_color", "#FFD9A0"},
                           {"entry_time_color", "#FFB03B"},
                           {"popup_window", window("HolidayPopup")},
                           {"token_not_enough_message", "You need more wicks. Tasks bring some."}};
  if (Setting(request, "festival").String() != "plain") look.Set("main_window", window("HolidayDialog"));
  return Json::Object{{kId, look}};
});

const ConfigSection grounds("holiday_background_replacement", [](const Request& request) {
  return Json::Object{{kId, Json::Object{{"background_pack", Json::Object{{"android", Bundle(request)}}}}}};
});

}  // namespace

bool FestivalRuns(const Request& request) {
  const std::string wish = Setting(request, "festival").String();
  if (!wish.empty()) return wish != "off";
  const int64_t since = request.Now() - SeasonOf(request).start;
  return since >= kBegins && since < kEnds;
}

}  // namespace game::devserver
