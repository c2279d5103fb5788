// Points of a season: its tasks pay them, a wheel and a small shop take them.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "foundation/sounds.h"
#include "meta/tasks/task_rows.h"
#include "models/lottery.h"
#include "models/season.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "shell/places.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"
#include "versus/hub/season.h"

namespace game {
namespace {

constexpr auto kDot = "versus/tasks";
constexpr int kLeastSteps = 12;  // of the light that runs over the wheel
enum class Kind { Task = 1, Wheel, Shop };

struct KeepsakeTasks {
  std::vector<std::vector<TaskModel>> tasks;
  void Json(JsonFields& f) { f("tasks", tasks); }
};

// --- what the server keeps of it ---

class SeasonPoints : public Singleton<SeasonPoints> {
 public:
  SeasonPoints() {
    Seasons::Fetched.Subscribe(this, [this] { Read(); });
    Read();
  }
  Value<int> points = 0;
  BattleActivePointTaskModel tasks;
  BattleActiveRewardsModel rewards;
  std::vector<std::vector<TaskModel>> keepsakes;  // in chains; what they pay comes by mail
  Signal<> Changed;

  Task<bool> Load() {  // for the player who waits
    co_return co_await ExceptionHelper::ManualRetry([this] { return Fetch(); });
  }
  Task<std::optional<Receipt>> Claim(Kind kind, std::string id, int cost = 0) {
    auto got = co_await Purse::Instance().Post({.path = "/korvandel/battle/activity/reward",
                                                .body = Json::Object{{"season_id", AppState::SeasonID()},
                                                                     {"type", static_cast<int>(kind)},
                                                                     {"id", std::move(id)},
                                                                     {"cost", cost}},
                                                .price = {PType::SeasonActivePoint, cost}});
    if (got) Refresh();
    co_return got;
  }

 private:
  void Read() {
    const VSSeasonModel* season = AppState::Season.get();
    points = season ? season->ActivePoint.value_or(0) : 0;
    RedDots::Instance().Set(kDot, season && season->TaskStatus == VSSeasonModel::HintStatus::Hint ? 1 : 0);
  }
  Task<> Fetch() {
    tasks = co_await NetworkHelper::TrySimpleGetRequestAsync<BattleActivePointTaskModel>("/korvandel/battle/activity/tasks");
    rewards = co_await NetworkHelper::TrySimpleGetRequestAsync<BattleActiveRewardsModel>("/korvandel/battle/activity/rewards");
    const auto kept = co_await NetworkHelper::TrySimpleGetRequestAsync<KeepsakeTasks>("/korvandel/battle/keepsake/tasks");
    keepsakes = kept.tasks;
    RedDots::Instance().Set(kDot, tasks.CheckAnyTaskCompleteButNotReceived() ? 1 : 0);
    Changed();
  }
  Task<> Refresh() {
    try {
      co_await Fetch();
    } catch (const std::exception&) { ReportError(std::current_exception()); }
  }
};

ItemLook PointsLook(const RewardModel& reward) {
  return {.name = I18N::Text("season_points"), .drawing = "DrawnPoints", .count = reward.Quantity};
}
Value<int>& Points() { return SeasonPoints::Instance().points; }
const RewardKind kPoints(RewardType::ActivePoint, PointsLook,
                         [](const RewardModel& reward) { Points() = Points() + reward.Quantity.value_or(0); });
const Currency kCurrency(PType::SeasonActivePoint, Points,
                         [](int) { Prompt::Alert(I18N::Text("season_points_missing")); });

Task<Rewards> ClaimTask(std::string tid) {
  Tracker::Send("v2_battle_mode_task_centre", "click_acquire_reward");
  const auto got = co_await SeasonPoints::Instance().Claim(Kind::Task, std::move(tid));
  co_return got ? got->rewards : Rewards();
}
constexpr TaskKind kTasks{"season", RewardType::ActivePoint, ClaimTask};

constexpr TaskKind kKeepsakes{"short", RewardType::ActivePoint, ClaimTask};

// Of a chain the task that is open; the last one when all are done.
TaskGroup OpenTasks(const TaskKind& kind, const std::vector<std::vector<TaskModel>>& chains, int64_t end) {
  TaskGroup group{.kind = &kind, .expiration = end};
  for (const auto& chain : chains) {
    const auto open = std::ranges::find_if(chain, [](const auto& task) { return task.Status != TaskRewardStatus::Received; });
    if (!chain.empty()) group.tasks.push_back(open == chain.end() ? chain.back() : *open);
  }
  return group;
}
TaskGroup OpenTasks(const std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>& period) {
  return period ? OpenTasks(kTasks, period->TaskModels, period->Expiration) : TaskGroup{.kind = &kTasks};
}

// --- its pages ---

class WheelPage : public View {
 public:
  void Show() {
    if (turning) return;
    const auto boards = SeasonPoints::Instance().rewards.LotteryModels.value_or(std::vector<LotteryModelV2>());
    const auto open = std::ranges::find_if(boards, [](const auto& b) { return b.OwnedProbabilityIDs.size() < b.Probabilities.size(); });
    object.SetActive(!boards.empty());
    if (boards.empty()) return;
    board = open == boards.end() ? boards.back() : *open;
    const bool finished = open == boards.end();
    title = board.Title;
    while (slots.size() < board.Probabilities.size()) slots.push_back(Open<ItemSlot>(grid));
    for (size_t i = 0; i < slots.size(); ++i) {
      slots[i]->object.SetActive(i < board.Probabilities.size());
      if (!slots[i]->object.Active()) continue;
      slots[i]->object.SetSize({168, 202});
      if (const Rewards& rewards = board.Probabilities[i].Rewards; !rewards.empty()) slots[i]->Show(rewards.front());
      slots[i]->ShowState(Won(i) ? "received" : "");
    }
    draw.SetCaption(finished ? I18N::Text("wheel_finished") : I18N::TextWithArgs("wheel_draw", {std::to_string(Price())}));
    draw.SetClickable(!finished);
  }

 private:
  void Created() override { draw.SetTask([this] { return Draw(); }); }
  bool Won(size_t i) const {
    return std::ranges::find(board.OwnedProbabilityIDs, board.Probabilities[i].Pid) != board.OwnedProbabilityIDs.end();
  }
  int Price() const { return board.Payments.empty() ? 0 : board.Payments.front().Quantity; }

  // The light runs over what is left, ever slower, and stops at the prize.
  Task<> Draw() {
    turning = true;
    const Scope done([this] {
      turning = false;
      Show();
    });
    const auto got = co_await SeasonPoints::Instance().Claim(Kind::Wheel, board.ID, Price());
    if (!got) co_return;
    std::vector<size_t> left;
    for (size_t i = 0; i < board.Probabilities.size(); ++i)
      if (!Won(i)) left.push_back(i);
    const auto prize = std::ranges::find_if(left, [&](size_t i) { return Json(board.Probabilities[i].Pid) == got->data["pid"]; });
    const auto end = static_cast<size_t>(prize == left.end() ? 0 : prize - left.begin());
    const size_t steps = (kLeastSteps / left.size() + 1) * left.size() + end;
    for (size_t step = 0; step <= steps; ++step) {
      ItemSlot* lit = slots[left[step % left.size()]];
      lit->ShowState("claimable");
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      co_await Delay(60 + 220. * static_cast<double>(step * step) / static_cast<double>(steps * steps));
      if (step < steps) lit->ShowState("");
    }
    co_await Delay(400);
    co_await ShowRewardsTogether(got->rewards);
  }

  Text title = ui("title");
  Object grid = ui("grid");
  Button draw = ui("draw");
  std::vector<ItemSlot*> slots;
  LotteryModelV2 board;
  bool turning = false;
};

class PointGoodsRow : public View {
 public:
  void Show(const CommonGoodsModel& goods) {
    const bool left = goods.PurchaseStatus != PurchaseStatus::LimitTimes || goods.Purchased < goods.PurchaseLimit;
    if (goods.Reward) prize->Show(*goods.Reward);
    const ItemLook look = goods.Reward ? LookOf(*goods.Reward) : ItemLook();
    name = look.name.empty() ? "×" + std::to_string(look.count.value_or(1)) : look.name;
    count = std::to_string(goods.Purchased) + " / " + std::to_string(goods.PurchaseLimit);
    count.SetActive(goods.PurchaseStatus == PurchaseStatus::LimitTimes);
    buy.SetCaption(std::to_string(goods.Quantity));
    buy.SetClickable(left);
    buy.SetTask([id = goods.GID, price = goods.Quantity] { return Buy(id, price); });
  }

 private:
  static Task<> Buy(std::string id, int price) {
    const auto got = co_await SeasonPoints::Instance().Claim(Kind::Shop, std::move(id), price);
    if (got) co_await ShowRewardsTogether(got->rewards);
  }
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name"), count = ui("count");
  Button buy = ui("buy");
};

class SeasonPointsDialog : public BaseDialog {
  Object tabs = ui("tabs"), pages = ui("pages");
  Text points = ui("points");
  List tasks = ui("tasks"), goods = ui("goods");
  WheelPage* wheel = Open<WheelPage>(ui("wheel"));
  std::vector<TaskRow> rows;
  bool filled = false;

  void Created() override {
    Points().Subscribe(this, [this](int now) { points = std::to_string(now); });
    tasks.Rows<TaskCell>(kTaskCellHeight, [this] { return rows.size(); }, [this](TaskCell& cell, int i) { cell.Show(rows[size_t(i)]); });
    goods.Rows<PointGoodsRow>(176, [] { return Goods().size(); }, [](PointGoodsRow& row, int i) { row.Show(Goods()[size_t(i)]); });
    PairTabs(tabs, pages, [this](int tab) {
      for (int i = 0; i < tabs.ChildCount(); ++i)
        Text(tabs.Child(i).Find("name")).SetColor(StyleColor(i == tab ? "on_accent" : "ink"));
    });
    SeasonPoints::Instance().Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  static const std::vector<CommonGoodsModel>& Goods() {
    static const std::vector<CommonGoodsModel> none;
    const auto& goods = SeasonPoints::Instance().rewards.ShopGoods;
    return goods ? *goods : none;
  }
  void Refresh() {
    const BattleActivePointTaskModel& now = SeasonPoints::Instance().tasks;
    rows = Rows({OpenTasks(now.DailyTaskModels), OpenTasks(now.WeeklyTaskModels), OpenTasks(now.SeasonTaskModels),
                 OpenTasks(kKeepsakes, SeasonPoints::Instance().keepsakes, AppState::Season ? AppState::Season->EndTs : 0)});
    tasks.Reload(filled ? tasks.Position() : 0);
    goods.Reload(filled ? goods.Position() : 0);
    filled = true;
    wheel->Show();
  }
};

Task<> ShowSeasonPoints() {
  Tracker::Send("battle_mode_home", "click_task_centre");
  if (!co_await SeasonPoints::Instance().Load()) co_return;
  auto* dialog = DialogManager::GetDialog<SeasonPointsDialog>();
  dialog->closeButton.SetClick([dialog] { dialog->DismissWithCancelSE(); });
  dialog->ShowWithOKSE();
}

class SeasonPointsButton : public View {
  void Created() override {
    SeasonPoints::Instance();
    Button(object).SetTask(ShowSeasonPoints);
    Seasons::Fetched.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() { object.SetActive(AppState::Season && AppState::Season->ActivePoint); }
};
const AddOn kButton(AddOn::Versus, 20, [](Object row) { Open<SeasonPointsButton>(row); });

}  // namespace
}  // namespace game
