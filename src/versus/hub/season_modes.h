#pragma once
// The modes of limited time, as buttons on the versus tab. Each is a row in the file of its mode:
//
//   const SeasonMode kTeamVS{"teamvs", "DrawnTeamVS", "team_vs", Now, OpenTeamVS};  // key and function
//
// Links open it by its name.

#include <optional>

#include "platform/data/json.h"
#include "platform/run/registry.h"
#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace game {

struct Period {
  enum State { Open, Later, NextSeason, None, Stale } state = None;
  int64_t time = 0;  // ms by the server's clock: when it closes, when it opens, since when the season is out of date
};
struct ClosePeriod {  // how most modes tell it
  int64_t close_ts = 0, refresh_ts = 0;
  int next_start_season_id = 0;
  void Json(platform::JsonFields& f);
};
Period PeriodOf(const std::optional<ClosePeriod>& told);  // at present

struct SeasonMode : platform::Registered<SeasonMode> {
  const char *drawing, *name;  // a layout, a key
  Period (*now)();
  platform::Task<> (*open)();
  bool early = false;                                // may be opened before its time
  void (*dress)(platform::Object button) = nullptr;  // whenever its time changes, where the look comes with the season
};

// Shows those that have something to show. `stale` hears once of each time from which on the season is out of date.
void ShowSeasonModes(platform::Object place, std::function<void(int64_t since)> stale);

}  // namespace game
