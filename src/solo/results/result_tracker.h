#pragma once
// What the developers learn of the result page.

#include "models/stage.h"
#include "telemetry/tracker.h"

namespace game {

class SingleplayerResultReporter;

struct SingleplayerResultTracker {
  static void SendEnterLogs(const SingleplayerResultReporter& reporter);  // before the report
  static void SendEndPageEnterLog();                                      // after it
  enum class Button { Home, Next, Replay };
  static void Clicked(Button button);
  static void ClickedMoreDiamonds();

  // A recommended song or story.
  static void Selected(const StageModel& song, bool locked);
  static void Selected(const StoryModel& story, bool locked);
  static void Unlocking(const StageModel& song);  // it, or one of its versions
  static void Played(const std::string& sid);
  static void Played(const StoryModel& story, const std::string& sid);
};

}  // namespace game
