#pragma once
// A character that has risen has several looks. Here the player chooses which one shows.

#include "models/role.h"
#include "platform/run/task.h"

namespace game {

Task<int> ChooseLook(CustomBfModel role, int shown);  // their EX levels; 0 when he left it as it was

}  // namespace game
