#pragma once

#include <string>

#include "platform/run/task.h"

namespace game {

// How the player's singer arrives at a battle: all effects to try, to buy and to wear. The profile gets the choice when
// the dialog closes, which ends the task, too; a room in which others wait names its token.
Task<> ShowEntryEffects(std::string room = "");

}  // namespace game
