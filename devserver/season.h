#pragma once

#include "devserver/server.h"
#include "models/season.h"

namespace game::devserver {

VSRankModel RankOf(const Request& who);  // on the ladder of the versus mode

}  // namespace game::devserver
