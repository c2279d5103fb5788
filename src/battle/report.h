#pragma once
// What the server learns of a battle, and what that brings.

#include "battle/battle.h"

namespace game {

Json PlayOf(const Battle& battle);  // as it stands now; with "process", all that the player did
Params MarkOf(const Json& play);    // goes with it
Task<> UploadRecord(Json play);     // for those who will play against him; whether it arrives matters to nobody here
void Credit(const Json& result);    // what a report has brought, in any mode; once for each match

}  // namespace game
