#pragma once
// Two sides fight for a season's city; every match counts for the one that the player sang on.

#include "platform/tree/object.h"

namespace game {

void OpenFactionBar(platform::Object place);  // hides itself in a season without sides

}  // namespace game
