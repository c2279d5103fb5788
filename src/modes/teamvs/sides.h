#pragma once
// The two sides of a season, as a match of teams names them.

#include "models/dynamic_config.h"
#include "platform/draw/geometry.h"

namespace game {

constexpr int kAnySide = -1;
std::string SideName(int faction);  // "Street"; "" for any
platform::Color SideColor(int faction);
// "Sing for the _$$_": what the season says when somebody chooses a side, wins or loses.
std::string SideText(std::string TeamVSTermModel::* text, int faction);

struct TeamVSEntry {  // of the season's reply
  std::string period;
  int64_t closes = 0, tasks_end = 0;  // server time, ms
  void Json(platform::JsonFields& f) { f("period_id", period)("close_ts", closes)("round_task_reset_ts", tasks_end); }
  static std::optional<TeamVSEntry> Now();  // none: closed
};

}  // namespace game
