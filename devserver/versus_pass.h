#pragma once

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

std::optional<Rewards> ClaimPass(const Request& request, const std::string& id);  // none: there is nothing to claim

}  // namespace game::devserver
