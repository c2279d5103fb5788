#pragma once

#include "battle/battle.h"

namespace game {

// What the server learns of a play, as it stands now. With "process", all that the player did.
void Credit(const Json& result);  // what a report has brought, in any mode; once for each match
Json PlayOf(const Battle& battle);

}  // namespace game
