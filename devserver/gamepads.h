#pragma once

#include "devserver/server.h"

namespace game::devserver {

int SongsEnded(const Request& who);            // sung to their end, since he began
void AddSkin(const Request& who, Json& user);  // that of his lanes, as the record of a player has it

}  // namespace game::devserver
