#pragma once

#include "models/player.h"
#include "platform/run/task.h"

namespace game {

Task<> Challenge(PlayerInfoModel whom);  // asks a player for a duel; his answer may lead into it

}  // namespace game
