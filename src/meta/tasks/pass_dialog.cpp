// The track of a pass: a row for each level, the next one for diamonds between what is reached and what is not.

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
  Tracker::Send("v2_home_battle_pass", label);
  co_await ShowRewards(co_await pass.Claim(std::move(reward)));
}

class PassPrize : public View {  // claims itself
 public:
  void Show(Pass& pass, const TaskModel* task, const char* label) {
    object.SetActive(task && task->GetReward() && task->GetReward()->IsValid());
    if (!object.Active()) return;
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
  void Show(Pass& pass, int index) {
    const PassLevel& level = pass.Levels()[index];
    const bool reached = level.target <= pass.Points();
    lit.SetActive(reached);
    out.SetActive(!reached);
    Text((reached ? lit : out).FindBelow("level")) = std::to_string(index + 1);
    const auto prize = [&](bool premium) {
      const auto found = std::ranges::find(level.rewards, premium, &TaskModel::IsPremium);
      return found == level.rewards.end() ? nullptr : &*found;
    };
    free->Show(pass, prize(false), "click_acquire_free_reward");
    vip->Show(pass, prize(true), "click_acquire_vip_reward");
  }

 private:
  Object lit = ui("lit"), out = ui("out");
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
    levels.SetSource({[this] { return Regular() + HasBuyRow() + HasBonus(); }, [this](int row) { return Height(row); },
                      [this](int row) { return Row(row); }});
    pass.Changed.Subscribe(this, [this] { Refresh(); });
    Refresh();
    levels.JumpTo(FirstRow(singer), 0, 0.1f);
    ShowNextSinger();
  }

 private:
  void Created() override {
    NotificationCenter::NeedMoreDiamonds.Subscribe(this, [this] { DismissWithCancelSE(); });
    levels.OnScroll([this](float) { ShowNextSinger(); });
    const Json versions = AppConfigManager::TryGetTree("need_upgrade_trigger");
    tooOld.SetActive(BaseUtilities::RunsBelow(versions["battle_pass"].String()));
    updateButton.OnClick(BaseUtilities::JumpToAppStore);
  }

  int Regular() const { return pass_->Regular(); }
  int Next() const { return std::min(pass_->At(pass_->Points()).reached, Regular()); }
  bool HasBuyRow() const { return pass_->PriceOfNext() > 0; }
  bool HasBonus() const { return Regular() < static_cast<int>(pass_->Levels().size()); }
  bool IsBuyRow(int row) const { return HasBuyRow() && row == Next(); }
  int LevelAt(int row) const { return row - (HasBuyRow() && row > Next()); }
  float Height(int row) const {
    if (IsBuyRow(row)) return kBuyHeight;
    return LevelAt(row) < Regular() ? kLevelHeight : kBonusHeight;
  }

  // The singer asked for; else what waits; without that, the level reached last.
  int FirstRow(const std::string& singer) const {
    const auto begin = pass_->Levels().begin(), end = begin + Regular();
    const auto brings = std::find_if(begin, end, [&](const PassLevel& level) {
      return std::ranges::any_of(level.rewards, [&](const TaskModel& task) {
        return task.GetReward() && task.GetReward()->Role && task.GetReward()->Role->Rid == singer;
      });
    });
    if (brings != end) return static_cast<int>(brings - begin);
    const auto waiting = std::find_if(begin, end, [](const PassLevel& level) { return level.Waiting(); });
    return waiting != end ? static_cast<int>(waiting - begin) : std::max(Next() - 1, 0);
  }

  View* Row(int row) {
    const auto show = [](auto* view, auto&&... what) -> View* {
      view->Show(what...);
      return view;
    };
    if (IsBuyRow(row)) return show(levels.Take<PassBuyRow>(), *pass_);
    if (LevelAt(row) < Regular()) return show(levels.Take<PassLevelRow>(), *pass_, LevelAt(row));
    return show(levels.Take<PassBonusRow>(), *pass_);
  }

  void Refresh() {
    levels.Reload(1 - levels.Position());
    const RewardModel* last = Regular() > 0 ? BetterPrize(Regular() - 1) : nullptr;
    final.SetActive(last);
    if (last) finalPrize->Show(*last);
  }

  const RewardModel* BetterPrize(int level) const {
    for (const TaskModel& task : pass_->Levels()[level].rewards)
      if (task.IsPremium && task.GetReward() && task.GetReward()->IsValid()) return task.GetReward();
    return nullptr;
  }

  // What the player climbs for: the next character, unless a decoration comes before it.
  void ShowNextSinger() {
    if (!pass_) return;
    const ScrollPart& scroll = *levels.part();
    next.SetActive(false);
    for (int level = LevelAt(levels.RowAt(scroll.Offset() + scroll.ViewLength())); level < Regular(); ++level) {
      const RewardModel* prize = BetterPrize(level);
      if (!prize || (!prize->Role && !prize->Decor)) continue;
      next.SetActive(prize->Role.has_value());
      if (!prize->Role) return;
      nextPrize->Show(*prize);
      nextText = I18N::TextWithArgs("pass_next_singer", {std::to_string(level + 1), prize->Role->Title});
      return;
    }
  }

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
  Tracker::Send("v2_home_battle_pass", "enter");
  auto* dialog = DialogManager::GetDialog<PassDialog>();
  dialog->Follow(pass, singer);
  dialog->ShowWithOKSE();
}

}  // namespace game
