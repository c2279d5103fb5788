#pragma once

#include "battle/match.h"

namespace game {

// A match against a recorded player, as the server proposes it. Where it leads stays open.
std::shared_ptr<Match> AgainstRecord(const VSMatchInfoModel& info, Json reply);

}  // namespace game
