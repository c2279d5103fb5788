// The track of a pass: a row for each pair of prizes, the next level for diamonds where what is reached ends.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/utilities.h"
#include "meta/tasks/pass.h"
#include "meta/tasks/task_rows.h"
#include "net/app_config_manager.h"
#include "platform/ui/list.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kLevelHeight = 316, kBuyHeight = 136, kBonusHeight = 340;

Task<> ClaimAndShow(Pass& pass, TaskModel reward, const char* label) {
  Tracker::Send(pass.kind.event, label);
  co_await ShowRewards(co_await pass.Claim(std::move(reward)));
}

int PairsOf(const PassLevel& level) {  // a free and a better prize, where one may be missing
  const auto better = std::ranges::count(level.rewards, true, &TaskModel::IsPremium);
  return static_cast<int>(std::max<std::ptrdiff_t>(better, std::ssize(level.rewards) - better));
}
const TaskModel* PrizeOf(const PassLevel& level, int pair, bool premium) {
  for (const TaskModel& task : level.rewards)
    if (task.IsPremium == premium && pair-- == 0) return &task;
  return nullptr;
}

class PassPrize : public View {  // claims itself
 public:
  void Show(Pass& pass, const TaskModel* task, const char* label) {
    const bool there = task && task->GetReward() && task->GetReward()->IsValid();
    object.Parent().SetActive(there);  // with its light
    if (!there) return;
    const bool waiting = task->Status == TaskRewardStatus::CompleteNotReceived;
    slot->Show(*task->GetReward());
    slot->ShowState(StateOf(task->Status));
    lock.SetActive(task->Status == TaskRewardStatus::Incomplete);
    ad.SetActive(waiting && task->NeedAd > 0);
    const Button button(object);
    button.SetTask([&pass, reward = *task, label] { return ClaimAndShow(pass, reward, label); });
    button.part()->clickable = waiting;
  }

 private:
  ItemSlot* slot = Open<ItemSlot>(ui("slot"));
  Object lock = ui("lock"), ad = ui("ad");
};

class PassLevelRow : public View {
 public:
  void Show(Pass& pass, int index, int pair) {
    const PassLevel& level = pass.Levels()[index];
    const bool reached = level.target <= pass.Points();
    lit.SetActive(reached);
    out.SetActive(!reached);
    Text((reached ? lit : out).FindBelow("level")) = std::to_string(pass.NumberOf(index + 1));
    for (const Object& lamp : lamps) lamp.SetActive(pair == 0);
    free->Show(pass, PrizeOf(level, pair, false), "click_acquire_free_reward");
    vip->Show(pass, PrizeOf(level, pair, true), pass.kind.claims_better);
  }

 private:
  Object lit = ui("lit"), out = ui("out"), lamps[2] = {ui("PassLamp"), ui("PassLampOut")};
  PassPrize *free = Open<PassPrize>(ui("free")), *vip = Open<PassPrize>(ui("vip"));
};

class PassBuyRow : public View {
 public:
  void Show(Pass& pass) {
    price = std::to_string(pass.PriceOfNext());
    buyButton.SetTask([&pass] { return pass.Buy(); });
  }

 private:
  Button buyButton = ui("buyButton");
  Text price = ui("price");
};

class PassBonusRow : public View {  // one prize after another
 public:
  void Show(Pass& pass) {
    std::vector<TaskModel> chain;
    for (const PassLevel& level : pass.Levels())
      if (level.bonus) chain.push_back(level.rewards.front());
    const auto received = std::ranges::count(chain, TaskRewardStatus::Received, &TaskModel::Status);
    count = std::to_string(received) + "/" + std::to_string(chain.size());
    prize->Show(pass, Current(chain), "click_acquire_extra_reward");
  }

 private:
  PassPrize* prize = Open<PassPrize>(ui("prize"));
  Text count = ui("count");
};

class PassDialog : public BaseDialog {
 public:
  void Follow(Pass& pass, const std::string& singer) {
    pass_ = &pass;
    header->Follow(pass);
    levels.SetSource({[this] { return static_cast<int>(rows.size()); }, [this](int row) { return Height(rows[row]); },
                      [this](int row) { return ViewOf(rows[row]); }});
    pass.Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
    const Json versions = AppConfigManager::TryGetTree("need_upgrade_trigger");
    tooOld.SetActive(pass.kind.newest && BaseUtilities::RunsBelow(versions[pass.kind.newest].String()));
    levels.JumpTo(FirstRow(singer), 0, 0.1f);
    ShowNextSinger();
  }

 private:
  void Created() override {
    NotificationCenter::NeedMoreDiamonds.Subscribe(this, [this] { DismissWithCancelSE(); });
    levels.OnScroll([this](float) { ShowNextSinger(); });
    updateButton.OnClick(BaseUtilities::JumpToAppStore);
  }

  struct Row {
    enum { Prizes, Buy, Bonus } kind;
    int level, pair = 0;
  };
  int Regular() const { return pass_->Regular(); }
  int Next() const { return std::min(pass_->At(pass_->Points()).reached, Regular()); }
  static float Height(const Row& row) {
    return row.kind == Row::Buy ? kBuyHeight : row.kind == Row::Bonus ? kBonusHeight : kLevelHeight;
  }
  void Arrange() {
    rows.clear();
    for (int level = 0; level < Regular(); ++level) {
      if (level == Next() && pass_->PriceOfNext() > 0) rows.push_back({Row::Buy, level});
      for (int pair = 0; pair < PairsOf(pass_->Levels()[level]); ++pair) rows.push_back({Row::Prizes, level, pair});
    }
    if (Regular() < static_cast<int>(pass_->Levels().size())) rows.push_back({Row::Bonus, Regular()});
  }

  // The singer asked for; else what waits; without that, the level reached last.
  int FirstRow(const std::string& singer) const {
    const auto begin = pass_->Levels().begin(), end = begin + Regular();
    const auto brings = std::find_if(begin, end, [&](const PassLevel& level) {
      return std::ranges::any_of(level.rewards, [&](const TaskModel& task) {
        return task.GetReward() && task.GetReward()->Role && task.GetReward()->Role->Rid == singer;
      });
    });
    const auto waiting = std::find_if(begin, end, [](const PassLevel& level) { return level.Waiting(); });
    const auto first = brings != end ? brings : waiting;
    const int level = first != end ? static_cast<int>(first - begin) : std::max(Next() - 1, 0);
    return static_cast<int>(std::ranges::find(rows, level, &Row::level) - rows.begin());
  }

  View* ViewOf(const Row& row) {
    const auto show = [](auto* view, auto&&... what) -> View* {
      view->Show(what...);
      return view;
    };
    if (row.kind == Row::Buy) return show(levels.Take<PassBuyRow>(), *pass_);
    if (row.kind == Row::Bonus) return show(levels.Take<PassBonusRow>(), *pass_);
    return show(levels.Take<PassLevelRow>(), *pass_, row.level, row.pair);
  }

  void Refresh() {
    Arrange();
    levels.Reload(1 - levels.Position());
    const RewardModel* last = Regular() > 0 ? BestOf({Row::Prizes, Regular() - 1}) : nullptr;
    final.SetActive(last);
    if (last) finalPrize->Show(*last);
  }

  const RewardModel* BestOf(const Row& row) const {  // the better prize, if there is one
    if (row.kind != Row::Prizes) return nullptr;
    for (const bool premium : {true, false}) {
      const TaskModel* task = PrizeOf(pass_->Levels()[row.level], row.pair, premium);
      if (task && task->GetReward() && task->GetReward()->IsValid()) return task->GetReward();
    }
    return nullptr;
  }

  // What the player climbs for: the next character, unless a decoration comes before it.
  void ShowNextSinger() {
    if (!pass_) return;
    const ScrollPart& scroll = *levels.part();
    next.SetActive(false);
    for (size_t row = levels.RowAt(scroll.Offset() + scroll.ViewLength()); row < rows.size(); ++row) {
      const RewardModel* prize = BestOf(rows[row]);
      if (!prize || (!prize->Role && !prize->Decor)) continue;
      next.SetActive(prize->Role.has_value());
      if (!prize->Role) return;
      nextPrize->Show(*prize);
      nextText = I18N::TextWithArgs("pass_next_singer",
                                    {std::to_string(pass_->NumberOf(rows[row].level + 1)), prize->Role->Title});
      return;
    }
  }

  std::vector<Row> rows;
  PassBar* header = Object(ui("header")).Add<PassBar>();
  List levels = ui("levels");
  Object final = ui("final"), next = ui("next"), tooOld = ui("tooOld");
  ItemSlot *finalPrize = Open<ItemSlot>(ui("finalPrize")), *nextPrize = Open<ItemSlot>(ui("nextPrize"));
  Text nextText = ui("nextText");
  Button updateButton = ui("updateButton");
  Ref<Pass> pass_;
};

}  // namespace

void ShowPass(Pass& pass, const std::string& singer) {
  Tracker::Send(pass.kind.event, "enter");
  auto* dialog = DialogManager::GetDialogFromPrefab<PassDialog>(pass.kind.dialog, Layout::Find(pass.kind.dialog));
  dialog->Follow(pass, singer);
  dialog->ShowWithOKSE();
}

}  // namespace game
