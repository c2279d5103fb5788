#pragma once

#include "devserver/server.h"

namespace game::devserver {

Json TrialEntry(const Request& request);  // which phase the gods' trial is in, for the season

}  // namespace game::devserver
