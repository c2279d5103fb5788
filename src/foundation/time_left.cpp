#include "foundation/time_left.h"

#include <cmath>
#include <cstdio>
#include <ctime>

#include "foundation/app_state.h"
#include "foundation/i18n.h"
#include "foundation/utilities.h"

namespace game {
namespace {

class TimeLeftPart : public Component {
 public:
  void Until(int64_t end, std::string key, std::string over, std::function<void()> ended) {
    end_ = end;
    key_ = std::move(key);
    over_ = std::move(over);
    const bool is_news = end + TimeLeft::kClockError > AppState::ServerTime();
    ended_ = is_news ? std::move(ended) : nullptr;
    SetEnabled(true);
    ShowTime();
  }

 private:
  void Frame() override {
    if (ShowTime()) return;
    SetEnabled(false);
    if (const auto ended = std::exchange(ended_, nullptr)) ended();
  }
  bool ShowTime() {
    const int64_t left = end_ - AppState::ServerTime();
    const auto time = TimeHelper::GetRemainingTimeString(left);
    const Text shown(object);
    shown = time ? I18N::TextWithArgs(key_, {*time}) : I18N::Text(over_);
    return time.has_value();
  }
  int64_t end_ = 0;
  std::string key_, over_;
  std::function<void()> ended_;
};

}  // namespace

void TimeLeft::Until(int64_t end, std::string key, std::string over, std::function<void()> ended) const {
  if (*this) GetOrAdd<TimeLeftPart>()->Until(end, std::move(key), std::move(over), std::move(ended));
}

std::string LastReset(int64_t time, double timezone) {
  const std::time_t then = time / 1000 + std::lround(timezone * 3600);
  std::tm date{};
  char text[32], zone[16];
  if (time < 1 || !gmtime_r(&then, &date)) return "";
  std::strftime(text, sizeof text, "%Y/%m/%d %H:%M", &date);
  std::snprintf(zone, sizeof zone, "%g", timezone);
  return I18N::TextWithArgs("time_lastreset", {text, zone});
}

}  // namespace game
