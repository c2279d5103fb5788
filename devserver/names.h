#pragma once
// Names, and the boxes around them.

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

std::string NameOf(const Request& who);
Json NameBoxOf(const Request& who);  // null for the one that everybody has
RewardModel BoxReward(const Request& request, const std::string& id);
int PriceOfAName(const Request& request);  // diamonds; the first change is free

}  // namespace game::devserver
