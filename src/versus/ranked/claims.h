#pragma once
// What the versus mode owes the player: its mails, and what the ranks pay that he has reached.

#include "platform/run/task.h"

namespace game {

struct VersusClaims {
  static platform::Task<> FetchMails();  // throws
  static platform::Task<> HandOut();     // one after the other; what the server refuses waits for the next time
};

}  // namespace game
