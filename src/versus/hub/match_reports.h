#pragma once
// What the server learns of ranked matches against recorded players.

#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

struct MatchReports {
  // Until the server has answered: the player is asked to try again. Null when it refuses the play.
  static platform::Task<platform::Json> Send(platform::Json play);

  // In case the match never gets to its end.
  static void Keep(const platform::Json& play);
  // Reports a kept play, as given up unless it had reached its end. False: the server can't be reached, it stays.
  static platform::Task<bool> SendKept();
  static void DropKept();
  // Ends a match that was entered and never reported. False: the server can't be reached, and the match stays open.
  static platform::Task<bool> SettleLast();
};

}  // namespace game
