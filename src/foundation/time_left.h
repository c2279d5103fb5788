#pragma once
// A countdown that writes itself:
//
//   TimeLeft left = ui("left");
//   left.Until(season.EndTs, "season_ends_in", "season_is_over");

#include "platform/tree/view.h"

namespace game {

class TimeLeft : public Text {
 public:
  using Text::Text;
  // By which the server may find later than our clock that a time is up, ms. Who asks it for news waits so long.
  static constexpr int kClockError = 2000;
  // The key's text has a place for the time. Over: the key of what stands there afterwards. By the server's clock, ms.
  // Ended: once, when the time runs out here. A time that was long up brings no news, else a page would load for ever.
  void Until(int64_t end, std::string key, std::string over = "", std::function<void()> ended = {}) const;
};

// When a board was last emptied or counted, ms, by the clock so many hours ahead of UTC; "" for never.
std::string LastReset(int64_t time, double timezone = 0);

}  // namespace game
template <>
inline constexpr const char* platform::kWidgetKind<game::TimeLeft> = "text";
