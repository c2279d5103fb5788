#include "playroom/countdown.h"

namespace game {

void CountdownSpritePresenter::SetActionAfterCountdown(int interval_ms, int total, TickHandler tick,
                                                       std::function<void()> finish) {
  interval_ = interval_ms;
  total_ = total;
  tick_ = std::move(tick);
  finish_ = std::move(finish);
}

void CountdownSpritePresenter::PlayCountdown() {
  left_ = total_;
  Count();
}

void CountdownSpritePresenter::ContinueCountdown() {
  if (left_ > 0) Count();
}

void CountdownSpritePresenter::Count() {
  counting_ = true;
  timer_ = platform::Every(
      interval_ / 1000.0,
      [this] {
        const int left = --left_;
        tick_(left);
        if (left > 0 || !counting_) return;
        const auto finish = finish_;
        CancelCountdown();
        finish();
      },
      left_);
}

void CountdownSpritePresenter::CancelCountdown() {
  CancelCountdownRecordCountdown();
  left_ = 0;
}

void CountdownSpritePresenter::CancelCountdownRecordCountdown() {
  counting_ = false;
  timer_ = {};
}

}  // namespace game
