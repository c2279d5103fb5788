#pragma once
// The tutorial, and whether the player is past it.

#include "platform/run/task.h"

namespace game {

struct BeginnerGuiderHelper {
  static constexpr const char* SID = "beginner_guider";  // its stage
  static bool Showed();
  static void SetShowed();
  static Task<bool> Open();  // false: the server has no such stage
};

}  // namespace game
