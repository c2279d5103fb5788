#pragma once
// The characters and decorations of the game, each a folder of assets/bundles/ whose name is its id.

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

std::vector<std::string> RoleIds();
std::vector<std::string> DecorIds();
RewardModel RoleReward(const Request& request, const std::string& rid, std::optional<int> ex_level = {});
RewardModel DecorReward(const Request& request, const std::string& did);
Rewards Newcomer(const Request& request);  // a character or decoration that the player lacks; none when he has all

// What the player wears, with all that stands around it, as profiles show it: "bf", "gf", "revive", "battle_bfs", ...
Json Worn(const Request& request);

}  // namespace game::devserver
