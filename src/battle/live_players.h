#pragma once

#include "battle/battle_room.h"

namespace game {

// Sends the player's hits to those who play at other screens, and brings theirs. Whose hits come too late to be seen is
// hidden on the field, if there is one.
std::unique_ptr<Mechanic> LivePlayers(Battle& battle, PlayField* field = nullptr);

}  // namespace game
