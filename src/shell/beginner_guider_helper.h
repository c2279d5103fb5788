#pragma once
// The tutorial, and whether the player is past it.

#include "songs/beatmap.h"

namespace game {

struct BeginnerGuiderHelper {
  static constexpr const char* SID = "beginner_guider";  // its stage
  static bool Showed();
};

}  // namespace game
