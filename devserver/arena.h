#pragma once

#include "devserver/server.h"

namespace game::devserver {

void LeaveArena(const Request& request, const std::string& ticket);  // a run that the player never ended

}  // namespace game::devserver
