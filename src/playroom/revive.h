#pragma once

#include <functional>

#include "platform/task.h"

namespace game {

// A player without HP may play on after an advertisement. Whoever shows them installs itself here.
struct Revive {
  static inline std::function<bool()> Offered = [] { return false; };
  static inline std::function<platform::Task<bool>()> WatchAd = []() -> platform::Task<bool> { co_return false; };
};

}  // namespace game
