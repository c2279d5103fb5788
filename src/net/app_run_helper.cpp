/*
 * Counts launches and stamps times; Init should run once per start, since each call raises the
 * count.
 */
#include "net/app_run_helper.h"

#include "foundation/utilities.h"

namespace game {
namespace {
const PlayerPrefNormalLong first_launch{"af_launcher_time", -1};
const PlayerPrefNormalFloat old_first_launch{"af_launcher_time", -1};  // earlier versions lost digits here
}  // namespace

void AppRunHelper::Init() {
  // A negative time means unset, so a stored one is kept.
  if (InstallTime < 0) InstallTime = BaseUtilities::GetTimeStamp();
  LaunchCount = LaunchCount + 1;
}

void AppRunHelper::TryMarkEnterBackTime() { EnterBackTime = BaseUtilities::GetTimeStamp(); }

int64_t AppRunHelper::FirstLaunchTime() {
  const int64_t time = first_launch;
  // The float is read only while the integer is unset.
  return time >= 0 ? time : static_cast<int64_t>(old_first_launch.Get());
}
void AppRunHelper::SetFirstLaunchTime(int64_t time) { first_launch = time; }

}  // namespace game
