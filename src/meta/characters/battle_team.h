#pragma once

#include <string>

#include "platform/run/task.h"

namespace game {

// Lets the player choose who sings in battles. The profile gets the team when the dialog closes. A room in which others
// wait names its token; its singers come without decorations. Ends when the dialog has closed.
platform::Task<> EditBattleTeam(std::string room = "");

}  // namespace game
