#pragma once

#include <functional>

#include "platform/task.h"

namespace game {

// A player without HP may play on after an advertisement.
struct Revive {
  static std::function<bool()> Offered;
  static std::function<platform::Task<bool>()> WatchAd;  // true: seen to its end
};

}  // namespace game
