#pragma once
// The tutorial, and whether the player is past it.

#include "platform/task.h"
#include "songs/beatmap.h"

namespace game {

struct BeginnerGuiderHelper {
  static constexpr const char* SID = "beginner_guider";  // its stage
  static bool Showed();
  static void SetShowed();
  static platform::Task<BeatmapModel> GetPreloadBPMAsync();  // a chart with every kind of note; it only warms the notes' pool
};

}  // namespace game
