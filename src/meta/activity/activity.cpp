#include "meta/activity/activity.h"

#include <algorithm>

#include "foundation/red_dot.h"
#include "foundation/time_left.h"
#include "net/network_helper.h"
#include "shell/places.h"
#include "shell/season.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr auto kTasks = "/korvandel/battle/activity/tasks", kPrizes = "/korvandel/battle/activity/rewards",
               kReward = "/korvandel/battle/activity/reward";

template <class T>
Task<T> Ask(std::string path, Params query) {
  return Purse::Steady([=] { return NetworkHelper::TrySimpleGetRequestAsync<T>(path, query); });
}

// Only what the points can pay. A festival's goods always are for its points, until their number is sold.
void Keep(std::vector<CommonGoodsModel>& goods, const Activity::Kind& kind) {
  if (kind.entry)
    for (CommonGoodsModel& one : goods) {
      one.PType = kind.pays;
      one.PurchaseStatus = PurchaseStatus::LimitTimes;
    }
  std::erase_if(goods, [&](const CommonGoodsModel& one) { return one.PType != kind.pays || !one.Reward; });
}
void Keep(BattleActiveRewardsModel& prizes, const Activity::Kind& kind) {
  if (prizes.ShopGoods) Keep(*prizes.ShopGoods, kind);
  if (!prizes.LotteryModels) return;
  for (LotteryModelV2& pool : *prizes.LotteryModels)
    std::erase_if(pool.Payments, [&](const PaymentModel& payment) { return payment.PType != kind.pays; });
}

}  // namespace

Activity::Activity(Kind kind) : kind(kind) {
  Points.Subscribe(this, [this](int) { ShowWheelDot(); });
  Seasons::Fetched.Subscribe(this, [this] { Read(); });
  Read();
}

void Activity::Read() {
  const std::string festival = std::exchange(Now, Seasons::Told<Entry>(kind.entry).value_or(Entry())).id;
  const int season = std::exchange(season_, AppState::SeasonID());
  const bool over = season != season_ || festival != Now.id;
  if (over) {
    renews_.Cancel();
    Tasks = {};
    SignIn = nullptr;
    Prizes = {};
    Stall.clear();
  }
  Points = Now.points.value_or(0);
  ShowDot("/tasks", Now.tasks == Entry::Hint::Hint);
  ShowDot("/signin", Now.HasDays() && Now.signin == Entry::Hint::Hint);
  ShowWheelDot();
  if (over) Over();
  Changed();
}

void Activity::ShowDot(const char* name, bool shines) const {
  RedDots::Instance().Set(std::string(kind.dots) + name, shines ? 1 : 0);
}
void Activity::ShowWheelDot() const {
  const auto price = LeastPrice();
  ShowDot("/wheel", price && Points >= *price);
}

std::optional<int> Activity::LeastPrice() const {
  if (!Now.HasWheel()) return std::nullopt;
  if (!Prizes.LotteryModels) return Now.cost;
  std::vector<int> prices;
  for (size_t i = 0; i < Prizes.LotteryModels->size(); ++i)
    if (Prizes.GetStateOfIndex(i) == BattleActiveRewardsModel::LotteryPoolState::Drawing)
      for (const PaymentModel& payment : (*Prizes.LotteryModels)[i].Payments) prices.push_back(payment.Quantity);
  if (Prizes.HasExtra() && Prizes.ShopGoods)
    for (const CommonGoodsModel& goods : *Prizes.ShopGoods)
      if (goods.IsOnSale()) prices.push_back(goods.Quantity);
  return prices.empty() ? std::nullopt : std::optional(std::ranges::min(prices));
}

// --- what the server lists ---

Task<> Activity::Fetch(Part part) {
  using Tasked = BattleActivePointTaskModel;
  using Offered = BattleActiveRewardsModel;
  Params query{{"season_id", std::to_string(AppState::SeasonID())}};
  if (kind.entry) query.Set({{"activity_id", Now.id}, {"type", part == TaskPart || part == WheelPart ? "1" : "2"}});
  switch (part) {
    case TaskPart:
      Tasks = co_await Ask<Tasked>(kTasks, query);
      ShowDot("/tasks", Tasks.CheckAnyTaskCompleteButNotReceived());
      break;
    case SignInPart:
      SignIn = (co_await Ask<Tasked>(kTasks, query)).SignInTaskModels;
      if (SignIn) ShowDot("/signin", SignIn->CheckAnyCompleteButNotReceived());
      break;
    case WheelPart:
      Prizes = co_await Ask<Offered>(kPrizes, query);
      Keep(Prizes, kind);
      ShowWheelDot();
      break;
    case StallPart:
      Stall = (co_await Ask<Offered>(kPrizes, query)).ExchangeGoods.value_or(std::vector<CommonGoodsModel>());
      Keep(Stall, kind);
      break;
  }
  if (part == TaskPart || part == SignInPart) {
    renews_.Cancel();
    renews_ = RenewTasks();
  }
  Changed();
}

Task<> Activity::Refresh(Part part) {
  try {
    co_await Fetch(part);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

Task<> Activity::RenewTasks() {
  int64_t end = INT64_MAX;
  for (const auto& period : {Tasks.DailyTaskModels, Tasks.WeeklyTaskModels, SignIn})
    if (period && period->Expiration > AppState::ServerTime()) end = std::min(end, period->Expiration);
  if (end == INT64_MAX) co_return;
  co_await Until([end] { return AppState::ServerTime() > end + TimeLeft::kClockError && AtATab(); });
  Refresh(TaskPart);
  if (SignIn) Refresh(SignInPart);
}

// --- orders ---

Task<std::optional<Receipt>> Activity::Post(Asked what, std::string id, int cost) {
  Json body = Json::Object{{"season_id", AppState::SeasonID()},
                           {"type", static_cast<int>(what)},
                           {"id", std::move(id)},
                           {"cost", cost},
                           {"active_type", static_cast<int>(kind.points)}};
  if (kind.entry) body.Set("activity_id", Now.id);
  return Purse::Instance().Post(
      {.path = kReward, .body = std::move(body), .price = {kind.pays, cost}, .must_tell = true});
}

Task<Rewards> Activity::Claim(std::string task, Part part) {
  const auto got = co_await Post(Asked::Task, std::move(task), 0);
  Refresh(part);
  co_return got ? got->rewards : Rewards();
}

Task<Rewards> Activity::Buy(CommonGoodsModel goods, Part part) {
  const auto got = co_await Post(Asked::Goods, goods.GID, goods.Quantity);
  Refresh(part);
  co_return got ? got->rewards : Rewards();
}

LotteryModelV2* Activity::Pool(const std::string& id) {
  if (!Prizes.LotteryModels) return nullptr;
  const auto found = std::ranges::find(*Prizes.LotteryModels, id, &LotteryModelV2::ID);
  return found == Prizes.LotteryModels->end() ? nullptr : &*found;
}

Task<std::vector<Won>> Activity::Draw(std::string pool, PaymentModel payment) {
  Tracker::Send("v2_holiday_click", "draw");
  const auto got = co_await Post(Asked::Pool, pool, payment.Quantity);
  std::vector<Won> won;
  if (!got || got->rewards.empty()) {
    Refresh(WheelPart);
    co_return won;
  }
  const std::string prize = got->data["pid"].String();
  if (LotteryModelV2* board = Pool(pool); board && !prize.empty()) board->OwnedProbabilityIDs.push_back(prize);
  for (const RewardModel& reward : got->rewards) won.push_back({prize, reward});
  co_return won;
}

}  // namespace game
