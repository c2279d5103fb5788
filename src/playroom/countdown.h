#pragma once

#include <functional>

#include "platform/run/task.h"

namespace game {

// Counts ticks down, whatever the time scale. The first comes after one interval; after the last one it is finished.
class Countdown {
 public:
  using Tick = std::function<void(int left)>;
  void Start(int interval_ms, int total, Tick tick, std::function<void()> finish = [] {});
  void Cancel();
  void Hold();  // until it goes on, with a whole interval before the next tick
  void GoOn();
  bool Counting() const { return counting_; }

 private:
  void Count();
  int interval_ = 1000, left_ = 0;
  bool counting_ = false;
  Tick tick_;
  std::function<void()> finish_;
  platform::Scope timer_;
};

}  // namespace game
