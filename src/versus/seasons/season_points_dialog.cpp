// What season points are for, in one dialog: tasks, boards, and a shop for whoever has won all boards.

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "meta/tasks/task_rows.h"
#include "models/season.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"
#include "versus/hub/linked_dialog.h"
#include "versus/seasons/prize_boards.h"
#include "versus/seasons/season_points.h"

namespace game {
namespace {

Task<Rewards> ClaimTask(std::string tid) {
  Tracker::Send("v2_battle_mode_task_centre", "click_acquire_reward");
  const auto got = co_await SeasonPoints::Instance().Claim(SeasonPoints::Kind::Task, std::move(tid));
  co_return got ? got->rewards : Rewards();
}
constexpr TaskKind kTasks{"season", RewardType::ActivePoint, ClaimTask},
    kKeepsakes{"short", RewardType::ActivePoint, ClaimTask};

// Of a chain the task that is open; the last one when all are done.
TaskGroup OpenTasks(const TaskKind& kind, const std::vector<std::vector<TaskModel>>& chains, int64_t end) {
  TaskGroup group{.kind = &kind, .expiration = end};
  for (const auto& chain : chains) {
    const auto open =
        std::ranges::find_if(chain, [](const auto& task) { return task.Status != TaskRewardStatus::Received; });
    if (!chain.empty()) group.tasks.push_back(open == chain.end() ? chain.back() : *open);
  }
  return group;
}
TaskGroup OpenTasks(const std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>& period) {
  return period ? OpenTasks(kTasks, period->TaskModels, period->Expiration) : TaskGroup{.kind = &kTasks};
}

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
    buy.SetClickable(left && goods.PurchaseStatus != PurchaseStatus::Unavailable);
    buy.SetTask([id = goods.GID, price = goods.Quantity] { return Buy(id, price); });
  }

 private:
  static Task<> Buy(std::string id, int price) {
    const auto got = co_await SeasonPoints::Instance().Claim(SeasonPoints::Kind::Goods, std::move(id), price);
    if (got) co_await ShowRewardsTogether(got->rewards);
  }
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text name = ui("name"), count = ui("count");
  Button buy = ui("buy");
};

class SeasonPointsDialog : public BaseDialog {
 public:
  enum Tab { Tasks, Boards, Goods };
  void Choose(Tab tab) { Toggle(tabs.Child(tab)).Set(true); }
  PrizeBoards* const boards = Open<PrizeBoards>(ui("wheel"));

 private:
  void Created() override {
    SeasonPoints& season = SeasonPoints::Instance();
    season.points.Subscribe(this, [this](int now) { points = std::to_string(now); });
    tasks.Rows<TaskCell>(
        kTaskCellHeight, [this] { return rows.size(); }, [this](TaskCell& cell, int i) { cell.Show(rows[size_t(i)]); });
    goods.Rows<PointGoodsRow>(
        176, [] { return OnSale().size(); }, [](PointGoodsRow& row, int i) { row.Show(OnSale()[size_t(i)]); });
    PairTabs(tabs, pages, [this](int tab) {
      for (int i = 0; i < tabs.ChildCount(); ++i)
        Text(tabs.Child(i).Find("name")).SetColor(StyleColor(i == tab ? "on_accent" : "ink"));
    });
    season.Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
    boards->Open(-1);
  }
  static const std::vector<CommonGoodsModel>& OnSale() {
    static const std::vector<CommonGoodsModel> none;
    const auto& goods = SeasonPoints::Instance().rewards.ShopGoods;
    return goods ? *goods : none;
  }
  void Refresh() {
    const SeasonPoints& season = SeasonPoints::Instance();
    const BattleActivePointTaskModel& now = season.tasks;
    rows = Rows({OpenTasks(now.DailyTaskModels), OpenTasks(now.WeeklyTaskModels), OpenTasks(now.SeasonTaskModels),
                 OpenTasks(kKeepsakes, season.keepsakes, AppState::Season ? AppState::Season->EndTs : 0)});
    tasks.Reload(filled ? tasks.Position() : 0);
    goods.Reload(filled ? goods.Position() : 0);
    filled = true;
    tabs.Child(Goods).SetActive(season.rewards.HasExtra() && !OnSale().empty());
    boards->Refresh();
  }

  Object tabs = ui("tabs"), pages = ui("pages");
  Text points = ui("points");
  List tasks = ui("tasks"), goods = ui("goods");
  std::vector<TaskRow> rows;
  bool filled = false;
};

Task<> ShowSeasonPoints(SeasonPointsDialog::Tab tab, int board) {
  if (!co_await SeasonPoints::Instance().Load()) co_return;
  auto* dialog = DialogManager::GetDialog<SeasonPointsDialog>();
  dialog->closeButton.SetClick([dialog] { dialog->DismissWithCancelSE(); });
  dialog->Choose(tab);
  dialog->boards->Open(board);
  dialog->ShowWithOKSE();
}

// "board1" to "board3"; "" chooses by itself, all else is the shop.
const LinkedDialog kLink{
    "roulette", [](const BusEvent& jump) {
      const auto named = jump.QueryParams.find("dialog_index");
      const std::string board = named == jump.QueryParams.end() ? "" : named->second;
      const bool known = board.size() == 6 && board.starts_with("board") && board[5] >= '1' && board[5] <= '3';
      ShowSeasonPoints(known || board.empty() ? SeasonPointsDialog::Boards : SeasonPointsDialog::Goods,
                       known ? board[5] - '1' : -1);
    }};

class SeasonPointsButton : public View {
  Text count = ui("count");

  void Created() override {
    SeasonPoints::Instance().points.Subscribe(this, [this](int now) { count = std::to_string(now); });
    Button(object).SetTask([] {
      Tracker::Send("battle_mode_home", "click_task_centre");
      return ShowSeasonPoints(SeasonPointsDialog::Tasks, -1);
    });
    Seasons::Fetched.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() { object.SetActive(AppState::Season && AppState::Season->ActivePoint); }
};
const AddOn kButton(AddOn::Versus, 20, [](Object row) { Open<SeasonPointsButton>(row); });

}  // namespace
}  // namespace game
