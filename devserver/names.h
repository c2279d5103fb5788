#pragma once
// Names, and the boxes around them.

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

std::string NameOf(const Request& who);
Json NameBoxOf(const Request& who);  // null for the one that everybody has
RewardModel BoxReward(const Request& request, const std::string& id);
// What is wrong with it, of players and guilds.
enum class NameFlaw { None, Format, Length };
NameFlaw FlawOf(const std::string& name, size_t longest);

int PriceOfAName(const Request& request);  // diamonds; the first change is free

}  // namespace game::devserver
