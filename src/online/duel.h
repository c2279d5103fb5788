#pragma once

#include "models/player.h"
#include "platform/run/task.h"
#include "platform/run/value.h"

namespace game {

Task<> Challenge(PlayerInfoModel whom);  // asks a player for a duel; his answer may lead into it

inline Value<int> Divinity;  // the player's own. Whoever has some is often challenged, and may withdraw

}  // namespace game
