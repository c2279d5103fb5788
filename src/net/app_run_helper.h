#pragma once
// How often and since when the game runs on this device. Times are ms since 1970 by the device's clock.

#include "foundation/preferences.h"

namespace game {

struct AppRunHelper {
  static inline const PlayerPrefNormalLong LaunchCount{"APPRUN_LAUNCH_COUNT", 0};
  static inline const PlayerPrefNormalLong InstallTime{"APPRUN_INSTALL_TIME", -1};  // -1: not known yet
  static inline const PlayerPrefNormalLong EnterBackTime{"APPRUN_ENTER_BACK_TIME", 0};
  static inline bool IsInBackground = false;

  static void Init();  // once in each run of the program
  static void TryMarkEnterBackTime();

  // Of the attribution; outlives a change of the account. -1: not known yet.
  static int64_t FirstLaunchTime();
  static void SetFirstLaunchTime(int64_t time);
};

}  // namespace game
