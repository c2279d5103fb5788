#include "meta/tasks/pass.h"

#include <algorithm>
#include <cmath>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "platform/tree/tween.h"
#include "shell/user_info_manager.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {

constexpr double kRun = 1.8;  // s, for all levels together

Task<bool> Agreed(int price) {
  return DialogTool::Ask({.message = I18N::TextWithArgs("use_diamonds_levelup", {std::to_string(price)}),
                          .doneText = I18N::Text("pass_light"),
                          .cancelText = I18N::Text("pass_not_now")});
}

}  // namespace

Task<Rewards> Pass::Claim(TaskModel reward) {
  if (reward.NeedAd > 0 && !co_await ADHelper::Watch(ADPlacement::manual)) co_return Rewards();
  Order order = kind.claim(reward);
  order.must_tell = true;
  const auto got = co_await Purse::Instance().Post(std::move(order));
  if (!got) co_return Rewards();
  if (got->rewards.empty()) DialogTool::ShowSimpleErrorDialog(std::make_exception_ptr(NoResponseException()));
  else MarkReceived(reward.Tid);
  co_return got->rewards;
}

// The player pays what he was asked for. When it has changed meanwhile, he is asked again, but not for another pass.
Task<> Pass::Buy() {
  const int64_t end = end_;
  int price = 0;
  do {
    price = PriceOfNext();
    if (price == 0 || !co_await Agreed(price) || end != end_) co_return;
  } while (price != PriceOfNext());
  const int missing = price - UserInfoManager::Instance().diamond;
  if (missing > 0 && kind.lacks)
    co_return DialogTool::ShowDiamondNotEnoughDialog([] { NotificationCenter::NeedMoreDiamonds(); }, missing,
                                                     kind.lacks);
  Order order = kind.next_level(price);
  order.price = {PType::Diamond, price};
  order.must_tell = true;
  if (const auto got = co_await Purse::Instance().Post(std::move(order)))
    SetPoints(static_cast<int>(got->data[kind.points].Int(points_)));
}

bool PassLevel::Waiting() const {
  return std::ranges::count(rewards, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status) > 0;
}

void Pass::Set(std::vector<PassLevel> levels, int points, int64_t end) {
  levels_ = std::move(levels);
  end_ = end;
  SetPoints(points);
}

void Pass::SetPoints(int points) {
  points_ = points;
  for (PassLevel& level : levels_)
    for (TaskModel& reward : level.rewards)
      if (level.target <= points && reward.Status != TaskRewardStatus::Received)
        reward.Status = TaskRewardStatus::CompleteNotReceived;
  Changed();
}

void Pass::MarkReceived(const std::string& tid) {
  for (PassLevel& level : levels_)
    for (TaskModel& reward : level.rewards)
      if (reward.Tid == tid) reward.Status = TaskRewardStatus::Received;
  Changed();
}

int Pass::Regular() const { return static_cast<int>(std::ranges::count(levels_, false, &PassLevel::bonus)); }

int Pass::NumberOf(int reached) const {
  const int number = reached > 0 ? levels_[size_t(reached - 1)].number : 0;
  return number > 0 ? number : reached;  // not every pass names them
}

Step Pass::At(int points) const {
  std::vector<int> targets;
  for (const PassLevel& level : levels_) targets.push_back(level.target);
  return StepAt(targets, points);
}

int Pass::PriceOfNext() const {
  const Step step = At(points_);
  if (step.reached >= Regular()) return 0;
  return std::max(static_cast<int>(levels_[step.reached].price * static_cast<float>(step.to - points_) + 0.001f), 1);
}

bool Pass::Waiting() const { return std::ranges::any_of(levels_, &PassLevel::Waiting); }

// --- the bar ---

void PassBar::Follow(Pass& pass) {
  pass_ = &pass;
  pass.Changed.Subscribe(this, [this] { Run(*pass_); });
  Run(pass);
}

void PassBar::Shown() {
  if (pass_) Run(*pass_);
}

Task<> PassBar::Run(Pass& pass) {
  object.SetActive(pass.Known());
  if (!object.ActiveInTree() || running_) co_return;
  running_ = true;
  const Scope done([this] { running_ = false; });
  const bool small = bool(progress);
  left.Until(pass.End(), small ? TextKey("time_only") : TextKey("ends_in"),
             small ? TextKey("draw_over") : TextKey("pass_over"));
  while (pass.seen >= 0 && pass.seen < pass.Points()) {
    const int to = pass.Points();
    co_await TweenTo(
        this, [from = float(pass.seen)] { return from; }, [&](float points) { ShowPoints(pass, points); }, float(to),
        kRun, Ease::Linear)
        .Link(&pass);
    pass.seen = to;
  }
  pass.seen = pass.Points();
  ShowPoints(pass, static_cast<float>(pass.seen));
}

void PassBar::ShowPoints(const Pass& pass, float points) {
  const int whole = static_cast<int>(points);
  const Step step = pass.At(whole);
  const int needed = step.to - step.from, there = std::min(whole - step.from, needed);
  level = std::to_string(pass.NumberOf(step.reached));
  count = std::to_string(there) + " / " + std::to_string(needed);
  bar.SetAmount(needed > 0 ? std::min((points - static_cast<float>(step.from)) / static_cast<float>(needed), 1.f) : 1);
  const bool claim = whole == pass.Points() && pass.Waiting();
  waiting.SetActive(claim);
  if (waiting) progress.SetActive(!claim);
}

}  // namespace game
