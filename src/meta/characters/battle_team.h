#pragma once

#include <string>

namespace game {

// Lets the player choose who sings in battles. The profile gets the team when the dialog closes. A room in which others
// wait names its token; its singers come without decorations.
void EditBattleTeam(std::string room = "");

}  // namespace game
