#pragma once

#include <functional>

#include "platform/run/task.h"

namespace game {

// Counts ticks down, whatever the time scale. The first comes after one interval; after the last one it is finished.
class CountdownSpritePresenter {
 public:
  using TickHandler = std::function<void(int left)>;
  void SetActionAfterCountdown(int interval_ms, int total, TickHandler tick, std::function<void()> finish);
  void PlayCountdown();
  void CancelCountdown();
  void CancelCountdownRecordCountdown();  // holds it
  void ContinueCountdown();

  bool IsCounting() const { return counting_; }
  int ReleaseTime() const { return left_; }  // ticks still to come; -1 before the first countdown

 private:
  void Count();
  int interval_ = 1000, total_ = 0, left_ = -1;
  bool counting_ = false;
  TickHandler tick_;
  std::function<void()> finish_;
  platform::Scope timer_;
};

}  // namespace game
