#pragma once

#include <functional>

#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace game {

// A player without HP may play on after an advertisement.
struct Revive {
  static std::function<bool()> Offered;
  static std::function<platform::Task<bool>()> WatchAd;  // true: seen to its end
  // The player's own character in place of the one that the panel shows, and its sound.
  static inline std::function<void(platform::Object place)> ShowFallen = [](auto) {};
};

}  // namespace game
