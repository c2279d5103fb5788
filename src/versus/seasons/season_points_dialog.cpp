// What season points are for, in one dialog: tasks, the wheel, and a shop for whoever has won all its boards.

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "meta/activity/goods_row.h"
#include "meta/tasks/task_rows.h"
#include "net/exception_helper.h"
#include "platform/ui/controls.h"
#include "shell/places.h"
#include "shell/season.h"
#include "telemetry/tracker.h"
#include "versus/hub/linked_dialog.h"
#include "versus/seasons/season_points.h"
#include "versus/seasons/season_wheel.h"

namespace game {
namespace {

Task<Rewards> Claim(std::string tid) {
  Tracker::Send("v2_battle_mode_task_centre", "click_acquire_reward");
  return SeasonPoints().Claim(std::move(tid));
}
constexpr TaskKind kShort{"short", RewardType::ActivePoint, Claim}, kLong{"season", RewardType::ActivePoint, Claim};

bool Waits(const std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>& period) {
  return period && period->CheckAnyCompleteButNotReceived();
}

class SeasonPointsDialog : public BaseDialog {
 public:
  enum Tab { Short, Long, Wheel, Goods };
  void Choose(Tab tab) { Toggle(tabs.Child(tab)).Set(true); }
  void ShowBoard(int board) {  // below 0: the first one to win, or what comes after them all
    const bool shop = board < 0 && SeasonPoints().Prizes.HasExtra() && !OnSale().empty();
    Choose(shop ? Goods : Wheel);
    wheel->Open(board);
  }
  // The season's tasks come first when only they pay.
  void ShowTasks() {
    const BattleActivePointTaskModel& now = SeasonPoints().Tasks;
    Choose(!Waits(now.DailyTaskModels) && !Waits(now.WeeklyTaskModels) && Waits(now.SeasonTaskModels) ? Long : Short);
  }

 private:
  void Created() override {
    SeasonPoints().Points.Subscribe(this, [this](int now) { points = std::to_string(now); });
    goods.Rows<GoodsRow>(
        kGoodsRowHeight, [] { return OnSale().size(); },
        [](GoodsRow& row, int i) { row.Show(SeasonPoints(), OnSale()[static_cast<size_t>(i)]); });
    PairTabs(tabs, pages, [this](int tab) {
      if (tab == Wheel) wheel->Open(-1);
    });
    SeasonPoints().Changed.Subscribe(this, [this] { Refresh(); });
    SeasonPoints().Over.Subscribe(this, [this] { Dismiss(); });
    Refresh();
  }
  static const std::vector<CommonGoodsModel>& OnSale() {
    static const std::vector<CommonGoodsModel> none;
    const auto& goods = SeasonPoints().Prizes.ShopGoods;
    return goods ? *goods : none;
  }
  void Refresh() {
    const BattleActivePointTaskModel& now = SeasonPoints().Tasks;
    soon->Show({GroupOf(kShort, now.DailyTaskModels, I18N::Text("tasks_daily")),
                GroupOf(kShort, now.WeeklyTaskModels, I18N::Text("tasks_weekly"))});
    season->Show({GroupOf(kLong, now.SeasonTaskModels, I18N::Text("tasks_season"))});
    soonDot.SetActive(Waits(now.DailyTaskModels) || Waits(now.WeeklyTaskModels));
    seasonDot.SetActive(Waits(now.SeasonTaskModels));
    goods.Reload(1 - goods.Position());

    const Activity::Entry& told = SeasonPoints().Now;
    const bool tasks = told.tasks != Activity::Entry::Hint::NotShow;
    const bool shop = SeasonPoints().Prizes.HasExtra() && !OnSale().empty();
    ShowTabs({tasks, tasks, told.HasWheel(), shop});
    wheelDot.SetActive(!shop);  // who has won all boards can only buy
  }
  void ShowTabs(const std::vector<bool>& which) {
    const auto count = static_cast<float>(std::ranges::count(which, true));
    for (size_t i = 0; i < which.size(); ++i) {
      const Object tab = tabs.Child(static_cast<int>(i));
      tab.SetActive(which[i]);
      tab.SetWidth((tabs.Size().x + 16) / count - 16);
    }
  }

  Object tabs = ui("tabs"), pages = ui("pages"), soonDot = ui("soonDot"), seasonDot = ui("seasonDot"),
         wheelDot = ui("wheelDot");
  Text points = ui("points");
  TaskList *soon = Open<TaskList>(ui("soon")), *season = Open<TaskList>(ui("season"));
  SeasonWheel* wheel = Open<SeasonWheel>(ui("wheel"));
  List goods = ui("goods");
};

Task<> FetchAll() {
  co_await SeasonPoints().Fetch(Activity::TaskPart);
  co_await SeasonPoints().Fetch(Activity::WheelPart);
}
Task<> ShowDialog(void (*open)(SeasonPointsDialog& dialog, int board), int board = -1) {
  if (!co_await ExceptionHelper::ManualRetry(FetchAll)) co_return;
  auto* dialog = DialogManager::GetDialog<SeasonPointsDialog>();
  dialog->ShowWithOKSE();
  open(*dialog, board);
}

// "board1" to "board3"; "" chooses by itself, all else is the shop.
const LinkedDialog kLink{
    "roulette", [](const BusEvent& jump) {
      const auto named = jump.QueryParams.find("dialog_index");
      const std::string board = named == jump.QueryParams.end() ? "" : named->second;
      const bool known = board.size() == 6 && board.starts_with("board") && board[5] >= '1' && board[5] <= '3';
      if (known || board.empty())
        ShowDialog([](auto& dialog, int number) { dialog.ShowBoard(number); }, known ? board[5] - '1' : -1);
      else ShowDialog([](auto& dialog, int) { dialog.Choose(SeasonPointsDialog::Goods); });
    }};

class SeasonPointsButton : public View {
  Text count = ui("count");

  void Created() override {
    SeasonPoints().Points.Subscribe(this, [this](int now) { count = std::to_string(now); });
    Button(object).SetTask([] {
      Tracker::Send("battle_mode_home", "click_task_centre");
      return ShowDialog([](auto& dialog, int) {
        if (SeasonPoints().Now.tasks == Activity::Entry::Hint::NotShow) dialog.ShowBoard(-1);
        else dialog.ShowTasks();
      });
    });
    Seasons::Fetched.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }
  void Refresh() {
    const Activity::Entry& told = SeasonPoints().Now;
    object.SetActive(told.points && (told.tasks != Activity::Entry::Hint::NotShow || told.HasWheel()));
  }
};
const AddOn kButton(AddOn::Versus, 20, [](Object row) { Open<SeasonPointsButton>(row); });

}  // namespace
}  // namespace game
