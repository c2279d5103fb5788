#pragma once

#include "devserver/server.h"

namespace game::devserver {

int64_t FavoriteSince(const Request& request, const std::string& sid);  // ms since 1970; 0: it is none

}  // namespace game::devserver
