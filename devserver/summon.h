#pragma once
// Gods, whom relics call, and who earn divinity.

#include "devserver/server.h"

namespace game::devserver {

constexpr int kRelicsToSlay = 5;           // him alone, in a match of two
void CountChallenge(const Request& from);  // of a god, who sings against him
Json SummonEntry(const Request& request);  // what a mode offers to who would call a god

}  // namespace game::devserver
