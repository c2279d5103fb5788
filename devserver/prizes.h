#pragma once
// Anything that a player can own or get, by the words in which the tables of tasks, passes and the shop name it:
// "diamond 20", "ticket 1", "shield 1", "role snail_porter", "decor spare_moon", "room fireflies", "box wave",
// "emoticon wow", "effect tram_stop", "keepsake sign_lamp".

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

constexpr int kInstead = 20;                                          // diamonds, for a thing that can't be given
RewardModel Prize(const Request& request, const std::string& words);  // some diamonds for a thing that isn't drawn yet
// Diamonds, too, for what the player has, unless he has it from there.
RewardModel PrizeFor(const Request& request, const std::string& words, bool received = false);
bool IsNumber(const std::string& words);  // "diamond 20", not "box wave"
bool Drawn(const std::string& words);     // is there such a thing?

EmoticonInfoModel Emoticon(const Request& request, const std::string& id);
EntryEffectModel EntryEffect(const Request& request, const std::string& id);

}  // namespace game::devserver
