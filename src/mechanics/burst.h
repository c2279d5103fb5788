#pragma once

#include <string_view>

#include "playroom/core/timeline.h"

namespace game {

// The next notes of the player become strokes, for who is fully charged; where there are few, more come. False: none is
// near. The seed chooses how they run.
bool TurnIntoStrokes(Timeline& song, double now, int beat_ms, std::string_view seed);

}  // namespace game
