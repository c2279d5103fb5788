#pragma once

#include "battle/battle.h"

namespace game {

// What the server learns of a play, as it stands now. With "process", all that the player did.
Json PlayOf(const Battle& battle);

}  // namespace game
