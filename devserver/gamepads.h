#pragma once

#include "devserver/server.h"

namespace game::devserver {

void AddSkin(const Request& who, Json& user);  // that of his lanes, as the record of a player has it

}  // namespace game::devserver
