#pragma once
// The tutorial, and whether the player is past it.

#include "songs/beatmap.h"

namespace game {

struct BeginnerGuiderHelper {
  static constexpr const char* SID = "beginner_guider";  // its stage
  static bool Showed();
  static void SetShowed();
  static BeatmapModel GetPreloadBPM();  // has a tap and a hold on each lane, to warm the pool of the notes
};

}  // namespace game
