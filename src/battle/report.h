#pragma once
// What the server learns of a battle, and what that brings.

#include "battle/battle.h"
#include "net/url_helper.h"

namespace game {

// In points. With equal ones who stays has won against who left.
int LeadOver(const Fighter& rival, const Fighter& self);
Json PlayOf(const Battle& battle);  // as it stands now; with "process", all that the player did
// What he did besides singing goes into the record: skills, changes of breath.
void SetEvents(Json& play, const std::vector<ActionEvent>& done, int player_class = 0);
Params MarkOf(const Json& play);  // goes with it
Task<> UploadRecord(Json play);   // for those who will play against him; whether it arrives matters to nobody here
void Credit(const Json& result);  // what a report has brought, in any mode; once for each match

}  // namespace game
