#include "playroom/countdown.h"

#include <algorithm>
#include <cmath>

namespace game {
using namespace platform;

void Countdown::Start(int interval_ms, int total, Tick tick, std::function<void()> finish) {
  interval_ = interval_ms;
  left_ = total;
  tick_ = std::move(tick);
  finish_ = std::move(finish);
  Count();
}

void Countdown::GoOn() {
  if (left_ > 0) Count();
}

// What a long frame has swallowed is left out: the music doesn't wait for it.
void Countdown::Count() {
  counting_ = true;
  timer_ = Every(0, [this, end = UnscaledRunningTime() + left_ * interval_ / 1000.0] {
    const double left = std::ceil((end - UnscaledRunningTime()) * 1000 / interval_ - 1e-6);
    if (int(left) >= left_) return;
    left_ = std::max(0, int(left));
    tick_(left_);
    if (left_ > 0 || !counting_) return;
    const auto finish = finish_;
    Cancel();
    finish();
  });
}

void Countdown::Cancel() {
  Hold();
  left_ = 0;
}

void Countdown::Hold() {
  counting_ = false;
  timer_ = {};
}

}  // namespace game
