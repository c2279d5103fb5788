#pragma once

#include "devserver/server.h"

namespace game::devserver {

// The player's "bf", "gf" or "revive" with all that stands around it, as profiles show them.
Json ChosenRole(const Request& request, const std::string& part);

}  // namespace game::devserver
