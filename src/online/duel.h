#pragma once

#include "models/user.h"
#include "platform/run/task.h"

namespace game {

Task<> Challenge(UserModel whom);  // asks a player for a duel; his answer may lead into it

}  // namespace game
