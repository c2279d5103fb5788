#pragma once

#include "devserver/server.h"

namespace game::devserver {

bool PrizeWaits(const Request& request);  // of last week's board

}  // namespace game::devserver
