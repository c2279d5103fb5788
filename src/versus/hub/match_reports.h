#pragma once
// What the server learns of ranked matches against recorded players.

#include <optional>

#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

struct MatchReports {
  // Until the server has answered: the player is asked to try again. Null when it refuses the play.
  static platform::Task<platform::Json> Send(platform::Json play);

  // In case the match never gets to its end.
  static void Keep(const platform::Json& play);
  static void DropKept();
  static bool KeepsWholePlay();  // one that had reached its end
  // Ends a match that was entered and never reported; a kept play is reported now, as given up unless it had reached its
  // end. Brings the server's reply to that, or null; none: the server can't be reached, and the match stays open.
  static platform::Task<std::optional<platform::Json>> SettleLast();
};

}  // namespace game
