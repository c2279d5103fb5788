#pragma once

#include "devserver/server.h"

namespace game::devserver {

bool FestivalRuns(const Request& request);  // then some notes of the songs are its coins

}  // namespace game::devserver
