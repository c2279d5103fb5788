#pragma once
// Shows how far a chain of tasks has come, and lets the player see it go on.

#include "foundation/i18n.h"
#include "models/milestones.h"
#include "shell/widgets/items.h"

namespace game {

class MilestoneView : public View {
 public:
  virtual void Show(const Milestones& now) = 0;
  virtual Task<> RunTo(int progress) = 0;  // from what it shows
};

class MilestoneBar : public MilestoneView {  // all prizes, each where its target lies
 public:
  void Show(const Milestones& now) override;
  Task<> RunTo(int progress) override;
  int Progress() const { return shown_.progress; }

 private:
  void Late() override {
    if (marks.Size().x != width_) Show(shown_);  // it was filled before it was laid out
  }
  void ShowProgress(float progress);
  Text total = ui("total");
  Image bar = ui("bar");
  Object marks = ui("marks");
  Milestones shown_;
  std::vector<float> places_;  // shares of the bar
  float width_ = 0;            // of the bar that they are meant for
};

class NextMilestone : public MilestoneView {  // only the next task
 public:
  void Show(const Milestones& now) override;
  Task<> RunTo(int progress) override;

 private:
  void ShowProgress(float progress);
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Text count = ui("count");
  Image bar = ui("bar");
  Milestones shown_;
};

// From the progress that the player saw last to the present one. What it passes is claimed on the way, and whatever an
// earlier run could not claim. `seen` is told how far it has come.
Task<> RunMilestones(MilestoneView& view, Milestones now, int seen_last, Task<Rewards> (*claim)(std::string tid),
                     std::function<void(int progress)> seen);

}  // namespace game
