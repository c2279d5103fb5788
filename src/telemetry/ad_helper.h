#pragma once
// Advertisements. Without a service for them none is ever ready, and none is ever shown.

#include <functional>

#include "platform/task.h"

namespace game {

enum class ADPlacement {
  manual,   // the player asks for one, to get something
  passive,  // between two screens
  fast,     // in place of a manual one
  open,     // when the game comes to the front
};

struct ADHelper {
  // Shows one; true: it was seen to its end.
  static inline std::function<platform::Task<bool>(ADPlacement)> Service;

  static bool IsReady(ADPlacement) { return static_cast<bool>(Service); }
  static bool IsADShowing() { return false; }
  // `closed` hears whether it was seen to its end. For what the player asked for, `not_ready` runs when there is none;
  // without it the player is told.
  static void TryShow(ADPlacement placement, std::function<void(bool seen)> closed = {},
                      std::function<void()> not_ready = {});
  static platform::Task<bool> Watch(ADPlacement placement);  // the same, awaited
};

}  // namespace game
