// The pass that every song moves on: its requests, and its bar at home.

#include "meta/tasks/pass.h"
#include "net/network_helper.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/result_reports.h"

namespace game {
namespace {

constexpr auto kPass = "/korvandel/task/battle", kReward = "/korvandel/task/battle/reward",
               kExchange = "/korvandel/task/battle/exchange";
constexpr int kPause = 60'000;  // ms between two looks for the next pass
constexpr double kFresh = 10;   // s, that a return to the game leaves it alone

struct LevelModel {
  TaskModel free, vip;
  void Json(JsonFields& f) { f("free", free)("vip", vip); }
};
struct PassModel {
  std::string bid;
  int point = 0, point_by_diamond = 1;
  std::vector<LevelModel> levels;
  std::vector<TaskModel> bonus;
  int64_t expiration = 0;
  void Json(JsonFields& f) {
    f.Vital("bid", bid)("point", point)("point_by_diamond", point_by_diamond)("level_tasks", levels);
    f("bonus", bonus)("expiration", expiration);
  }
};

class BattlePass : public Singleton<BattlePass> {
 public:
  Pass pass{{.claim = ClaimOf, .next_level = NextLevel, .points = "point", .newest = "battle_pass"}};

  void Fetch() {
    loop_.Cancel();
    fetched_ = UnscaledRunningTime();
    loop_ = Follow();
  }
  void Resume() {
    if (UnscaledRunningTime() - fetched_ > kFresh) Fetch();
  }

 private:
  // When it is over, the next one begins, if not at once.
  Task<> Follow() {
    while (co_await Load() && pass.Known()) {
      if (AppState::ServerTime() >= pass.End()) co_await Delay(kPause);
      co_await Until([this] { return AppState::ServerTime() >= pass.End(); });
    }
  }

  Task<bool> Load() {
    for (const int pause : {200, 40'000, 8'000'000}) {  // ms
      if (co_await TryLoad()) co_return true;
      co_await Delay(pause);
    }
    co_return co_await TryLoad();
  }
  Task<bool> TryLoad() {  // false: another attempt may bring it
    try {
      const auto reply = co_await Purse::Steady([] { return NetworkHelper::SimpleGetRequestAsync<PassModel>(kPass); });
      if (reply.Data) Take(*reply.Data);
      co_return true;
    } catch (const std::exception&) {
      co_return false;
    }
  }

  void Take(const PassModel& now) {
    bid_ = now.bid;
    const auto price = static_cast<float>(std::max(now.point_by_diamond, 1));
    std::vector<PassLevel> levels;
    for (const LevelModel& level : now.levels) {
      PassLevel& added =
          levels.emplace_back(PassLevel{.target = std::max(level.free.Target, level.vip.Target), .price = price});
      if (!level.free.Tid.empty()) added.rewards.push_back(level.free);
      if (level.vip.Tid.empty()) continue;
      added.rewards.push_back(level.vip);
      added.rewards.back().IsPremium = true;
    }
    for (const TaskModel& task : now.bonus)
      levels.push_back({.target = task.Target, .price = price, .rewards = {task}, .bonus = true});
    pass.Set(std::move(levels), now.point, now.expiration);
  }

  static Order ClaimOf(const TaskModel& reward) {
    return {.path = kReward,
            .body = Json::Object{{"bid", Instance().bid_}, {"tid", reward.Tid}, {"type", reward.NeedAd > 0 ? 1 : 0}}};
  }
  static Order NextLevel(int price) {
    return {.path = kExchange,
            .body = Json::Object{{"bid", Instance().bid_}, {"cost", price}, {"point", Instance().pass.Points()}}};
  }

  std::string bid_;
  Task<> loop_;
  double fetched_ = 0;
};

void Fetch() { BattlePass::Instance().Fetch(); }

const BootStep kFirst(BootPhase::Player, [] {
  Fetch();
  return Task<>();
});
const Scope kUnsure = Purse::Doubt.On(0, Fetch);
const Scope kBack = AppEvents::Resume.On(30, [] {
  if (BattlePass::Exists()) BattlePass::Instance().Resume();
});
const Scope kPlayed = ResultReports::Counted.Subscribe([](const ReportResultModel& play) {
  Pass& pass = BattlePass::Instance().pass;
  if (play.point.value_or(0) > 0 && pass.Known()) pass.SetPoints(*play.point);  // a match may say 0 for none
});
const AddOn kBar(AddOn::Name, 10, [](Object place) {
  PassBar* bar = Open<PassBar>(place);
  bar->Follow(BattlePass::Instance().pass);
  Button(bar->object).OnClick([] { ShowPass(BattlePass::Instance().pass); });
});

}  // namespace
}  // namespace game
