#pragma once
// What singing for a side brings: the prizes of the season, and those of each week.

#include "meta/tasks/milestone_bar.h"
#include "modes/teamvs/sides.h"

namespace game {

struct TeamVSInfo {  // GET /korvandel/battle/teamvs/info
  TeamVSEntry entry;
  std::vector<std::vector<TaskModel>> season, week;  // by side
  std::string about, about_guild;
  platform::Json standing;  // of the season's sides
  void Json(platform::JsonFields& f);

  bool Waits() const;                                  // something can be taken
  std::optional<TaskModel> Nearest(int side) const;    // the prize that is closest; none: all are won
  static Task<std::optional<TeamVSInfo>> Fetch();      // none: it failed, and the player knows
  static Task<std::optional<TeamVSInfo>> FetchNext();  // when a week has ended
};

// The bars of a screen. Those of the season come first, then those of the week.
using TeamBars = std::array<std::array<MilestoneView*, 2>, 2>;
// From what the player has seen to what has come since; what they pass is claimed.
Task<> RunPrizes(TeamVSInfo info, TeamBars bars);
Task<> ShowPrizes();  // all of them, as they stand now, in a dialog until it is closed

}  // namespace game
