// What a festival may have: tasks, days, a wheel and a stall. Each page follows the activity.

#include <algorithm>

#include "foundation/i18n.h"
#include "meta/activity/goods_row.h"
#include "meta/holiday/holiday.h"
#include "meta/shop/pool_view.h"
#include "meta/tasks/task_rows.h"
#include "shell/widgets/rewards.h"

namespace game {
namespace {

template <class Page>
HolidayPage* AddPage(Object place) {
  return place.Add<Page>();
}

// --- tasks ---

Task<Rewards> Claim(std::string task) { return Holiday().Claim(std::move(task)); }
constexpr TaskKind kShort{"short", RewardType::EventActivePoint, Claim},
    kLong{"season", RewardType::EventActivePoint, Claim};

class TaskPage : public HolidayPage {
  void Created() override {
    Holiday().Changed.Subscribe(this, [this] {
      const BattleActivePointTaskModel& now = Holiday().Tasks;
      list->Show({GroupOf(kShort, now.DailyTaskModels, I18N::Text("tasks_daily")),
                  GroupOf(kShort, now.WeeklyTaskModels, I18N::Text("tasks_weekly")),
                  GroupOf(kLong, now.SeasonTaskModels, I18N::Text("tasks_season"))});
    });
  }
  Task<> Load() override { return Holiday().Fetch(Activity::TaskPart); }

  TaskList* list = Open<TaskList>(ui("list"));
};
const HolidayPageKind kTasks{"tasks", AddPage<TaskPage>};

// --- days ---

constexpr float kDayHeight = 216;

class HolidayDay : public View {
 public:
  void Show(const TaskModel& day) {
    const bool waits = day.Status == TaskRewardStatus::CompleteNotReceived,
               done = day.Status == TaskRewardStatus::Received;
    name = day.Desc.empty() ? I18N::TextWithArgs("day_loginreward", {std::to_string(day.Target)}) : day.Desc;
    light.SetActive(waits || done);
    for (size_t i = 0; i < std::size(prizes); ++i) {
      prizes[i]->object.SetActive(i < day.Rewards.size());
      if (i < day.Rewards.size()) prizes[i]->Show(day.Rewards[i]);
      prizes[i]->ShowState(done ? "received" : "");
    }
    claim.SetActive(waits);
    claim.SetTask([tid = day.Tid] { return Take(tid); });
  }

 private:
  static Task<> Take(std::string tid) {
    co_await ShowRewardsTogether(co_await Holiday().Claim(std::move(tid), Activity::SignInPart));
  }
  Text name = ui("name");
  Object light = ui("light");
  ItemSlot* prizes[3] = {Open<ItemSlot>(ui("first")), Open<ItemSlot>(ui("second")), Open<ItemSlot>(ui("third"))};
  Button claim = ui("claim");
};

class DaysPage : public HolidayPage {
  void Created() override {
    list.Rows<HolidayDay>(
        kDayHeight, [this] { return days.size(); },
        [this](HolidayDay& row, int i) { row.Show(days[static_cast<size_t>(i)]); });
    Holiday().Changed.Subscribe(this, [this] { Refresh(); });
  }
  Task<> Load() override { return Holiday().Fetch(Activity::SignInPart); }

  // Begins with the day that can be claimed, else with the next one.
  void Refresh() {
    days.clear();
    if (const auto& signin = Holiday().SignIn)
      for (const auto& chain : signin->TaskModels)
        if (!chain.empty()) days.push_back(chain.front());
    list.Reload(1 - list.Position());
    for (const TaskRewardStatus status : {TaskRewardStatus::CompleteNotReceived, TaskRewardStatus::Incomplete})
      if (const auto day = std::ranges::find(days, status, &TaskModel::Status); day != days.end())
        return list.JumpTo(static_cast<int>(day - days.begin()));
  }

  List list = ui("list");
  std::vector<TaskModel> days;
};
const HolidayPageKind kDays{"days", AddPage<DaysPage>};

// --- the wheel ---

class WheelPage : public HolidayPage {  // and once it is empty, something else to buy
  void Created() override {
    Holiday().Changed.Subscribe(this, [this] { Refresh(); });
  }
  Task<> Load() override {
    co_await Holiday().Fetch(Activity::WheelPart);
    const auto& pools = Holiday().Prizes.LotteryModels;
    if (!pools || pools->empty()) throw NoResponseException();
    pool->Show(pools->front().ID, Holiday());
  }
  void Refresh() {
    pool->Refresh();
    const auto& goods = Holiday().Prizes.ShopGoods;
    extra->object.SetActive(goods && !goods->empty());
    if (extra->object.Active()) extra->Show(Holiday(), goods->front());
  }

  PoolView* pool = Object(ui("pool")).Add<PoolView>();
  GoodsRow* extra = Open<GoodsRow>(ui("extra"));
};
const HolidayPageKind kWheel{"wheel", AddPage<WheelPage>};

// --- the stall ---

class StallPage : public HolidayPage {
  void Created() override {
    list.Rows<GoodsRow>(
        kGoodsRowHeight, [this] { return goods.size(); },
        [this](GoodsRow& row, int i) { row.Show(Holiday(), goods[static_cast<size_t>(i)], Activity::StallPart); });
    Holiday().Changed.Subscribe(this, [this] {
      goods = Holiday().Stall;
      std::ranges::stable_partition(goods, &CommonGoodsModel::IsOnSale);
      list.Reload(1 - list.Position());
    });
  }
  Task<> Load() override { return Holiday().Fetch(Activity::StallPart); }

  List list = ui("list");
  std::vector<CommonGoodsModel> goods;
};
const HolidayPageKind kStall{"stall", AddPage<StallPage>};

}  // namespace
}  // namespace game
