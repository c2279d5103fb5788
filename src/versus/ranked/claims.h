#pragma once
// What the versus mode owes the player: its mails, and what the ranks pay that he has reached.

#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace game {

struct VersusClaims {
  static platform::Task<> FetchMails();  // throws
  // One after the other. What the server refuses waits for the next time, and so does what the player hasn't seen when he
  // leaves the tab.
  static platform::Task<> HandOut(platform::Object tab);
};

}  // namespace game
