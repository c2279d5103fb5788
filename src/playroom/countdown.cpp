#include "playroom/countdown.h"

namespace game {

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

void Countdown::Count() {
  counting_ = true;
  timer_ = platform::Every(
      interval_ / 1000.0,
      [this] {
        const int left = --left_;
        tick_(left);
        if (left > 0 || !counting_) return;
        const auto finish = finish_;
        Cancel();
        finish();
      },
      left_);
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
