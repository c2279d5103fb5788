#pragma once

#include "devserver/server.h"
#include "models/stage.h"

namespace game::devserver {

FreePlayModel FreeSong(const Request& request);  // the one song of today, free for each player once; empty: he has all

bool TakeFreeSong(const Request& request, const struct Song& song);  // false when it is not free today

}  // namespace game::devserver
