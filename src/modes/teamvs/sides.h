#pragma once
// The two sides of a season, as a match of teams names and paints them.

#include "models/dynamic_config.h"
#include "platform/tree/object.h"

namespace game {

constexpr int kAnySide = -1;
std::string SideName(int faction);  // "Street"; "" for any
platform::Color SideColor(int faction);
platform::Color SideBorder(int faction);
// "Sing for the _$$_": what the season says when somebody chooses a side, wins or loses.
std::string SideText(std::string TeamVSTermModel::* text, int faction);

struct TeamVSEntry {  // of the season's reply, and of that about the mode
  std::string period;
  int64_t closes = 0, tasks_end = 0;  // server time, ms
  bool Open() const;
  void Json(platform::JsonFields& f) { f("period_id", period)("close_ts", closes)("round_task_reset_ts", tasks_end); }
  static std::optional<TeamVSEntry> Now();  // none: closed
};

// The season's picture behind a screen: that of its bundle, else the game's own in the colours of both sides.
enum class TeamScreen { Prepare, Loading, End };
platform::Task<> PaintSides(TeamScreen screen, platform::Object place);

platform::Task<std::optional<int>> ChooseSide();  // asks for it, in a dialog; none: the player would rather not
platform::Task<> ShowTeamVS();  // the page where a side is chosen, and a search begins; or why it can't be

}  // namespace game
