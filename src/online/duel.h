#pragma once

#include "models/player.h"
#include "platform/run/task.h"

namespace game {

// Asks a player for a duel; his answer may lead into it. His divinity shows when it is known.
Task<> Challenge(PlayerInfoModel whom, int divinity = 0);

}  // namespace game
