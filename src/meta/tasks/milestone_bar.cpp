#include "meta/tasks/milestone_bar.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "platform/tree/tween.h"
#include "shell/widgets/rewards.h"

namespace game {
namespace {

constexpr double kRun = 1;    // s
constexpr float kMark = 128;  // the width of a prize

class MilestoneMark : public View {
 public:
  void Show(const TaskModel& task, float place) {
    object.SetAnchors({place, 0.5f}, {place, 0.5f});
    object.SetPosition({0, 0});
    object.SetActive(!task.Rewards.empty());
    target = std::to_string(task.Target);
    if (task.Rewards.empty()) return;
    prize->Show(task.Rewards.front());
    prize->ShowState(task.Status == TaskRewardStatus::Received ? "received" : "");
  }

 private:
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text target = ui("target");
};

float Share(float progress, int total) { return total > 0 ? std::clamp(progress / float(total), 0.f, 1.f) : 0; }

// Where the prizes stand: as far as their targets, but never over each other.
std::vector<float> PlacesOf(const Milestones& now, float apart) {
  std::vector<float> places;
  apart = std::min(apart, 1 / float(std::max<size_t>(now.tasks.size(), 1)));
  for (const TaskModel& task : now.tasks)
    places.push_back(std::max(Share(float(task.Target), now.Total()), (places.empty() ? 0 : places.back()) + apart));
  float most = 1;
  for (float& place : std::views::reverse(places)) {
    place = std::min(place, most);
    most = place - apart;
  }
  return places;
}

}  // namespace

void MilestoneBar::Show(const Milestones& now) {
  shown_ = now;
  width_ = marks.Size().x;
  places_ = PlacesOf(now, kMark / std::max(width_, 1.f));
  for (size_t i = marks.ChildCount(); i < now.tasks.size(); ++i) Open<MilestoneMark>(marks);
  for (int i = 0; i < marks.ChildCount(); ++i) {
    const bool used = i < static_cast<int>(now.tasks.size());
    marks.Child(i).SetActive(used);
    if (used) marks.Child(i).Get<MilestoneMark>()->Show(now.tasks[i], places_[size_t(i)]);
  }
  ShowProgress(static_cast<float>(now.progress));
}

void MilestoneBar::ShowProgress(float progress) {
  total = std::to_string(static_cast<int64_t>(progress));
  float from = 0, target = 0, share = 0;  // of the latest mark that it has passed
  for (size_t i = 0; i < places_.size() && progress > target; ++i) {
    const auto next = float(shown_.tasks[i].Target);
    share = std::lerp(from, places_[i], std::min((progress - target) / std::max(next - target, 1.f), 1.f));
    from = places_[i];
    target = next;
  }
  bar.SetAmount(share);
}

Task<> MilestoneBar::RunTo(int progress) {
  const auto from = static_cast<float>(std::exchange(shown_.progress, progress));
  const auto show = [=, this](float now) {
    if (shown_.progress == progress) ShowProgress(now);  // else something newer shows
  };
  co_await TweenTo(this, [=] { return from; }, show, float(progress), kRun, Ease::OutSine);
}

void NextMilestone::Show(const Milestones& now) {
  shown_ = now;
  const TaskModel* next = now.Next();
  object.SetActive(next && !next->Rewards.empty());
  if (!object.Active()) return;
  prize->Show(next->Rewards.front());
  prize->ShowState(next->Status == TaskRewardStatus::Received ? "received" : "");
  ShowProgress(static_cast<float>(now.progress));
}

void NextMilestone::ShowProgress(float progress) {
  const TaskModel* next = shown_.Next();
  const int target = next ? next->Target : 0;
  count = std::to_string(static_cast<int64_t>(progress)) + "/" + std::to_string(target);
  bar.SetAmount(Share(progress, target));
}

Task<> NextMilestone::RunTo(int progress) {
  const auto from = static_cast<float>(shown_.progress);
  co_await TweenTo(
      this, [=] { return from; }, [this](float now) { ShowProgress(now); }, float(progress), kRun, Ease::OutSine);
  shown_.progress = progress;
}

Task<> RunMilestones(MilestoneView& view, Milestones now, int seen_last, Task<Rewards> (*claim)(std::string tid),
                     std::function<void(int progress)> seen) {
  const int progress = std::exchange(now.progress, seen_last <= now.progress ? seen_last : 0);
  if (now.progress < seen_last) seen(now.progress);  // a new chain
  view.Show(now);
  for (size_t i = 0; i < now.tasks.size(); ++i) {
    const int target = now.tasks[i].Target;
    if (const int stop = std::min(target, progress); stop > now.progress) {
      co_await view.RunTo(stop);
      seen(now.progress = stop);
    }
    if (progress < target) co_return;
    if (now.tasks[i].Status != TaskRewardStatus::CompleteNotReceived) continue;
    const Rewards got = co_await claim(now.tasks[i].Tid);
    if (got.empty()) continue;
    now.tasks[i].Status = TaskRewardStatus::Received;
    view.Show(now);
    co_await ShowRewards(got);
  }
}

}  // namespace game
