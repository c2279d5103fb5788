#pragma once
// The characters and decorations of the game, each a folder of assets/bundles/ whose name is its id.

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

std::vector<std::string> RoleIds();
RewardModel RoleReward(const Request& request, const std::string& rid);  // its next EX level for who owns it
RewardModel DecorReward(const Request& request, const std::string& did);
int NextLevel(const Request& request, const std::string& rid);  // of an owned character; 0 after the highest

RoleStatePreviewModel& ShownLevels(const Request& request, const std::string& rid);  // the looks that others see

void BeginWith(const Request& request, const std::string& rid);  // a newcomer, in place of the usual singer

// What the player wears, with all that stands around it, as profiles show it: "bf", "gf", "revive", "battle_bfs", ...
Json Worn(const Request& request);

}  // namespace game::devserver
