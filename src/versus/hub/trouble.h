#pragma once
// What can go wrong on the way into a match, and what the player reads then.

#include <exception>
#include <string>

namespace game {

enum class Trouble {  // the numbers go into the log
  Unknown = -1,
  None,
  Cancelled,
  NoNetwork,
  Http,
  OldVersion,
  NoData,
  Unreadable,
  DiskFull,
  Disk,
  Refused,
  TooOften,
  OtherDevice,
  TimedOut,
  NoCommonClock,
};
Trouble TroubleOf(std::exception_ptr error);

// In the server's words, if it has some.
std::string WhyNoSeason(std::exception_ptr error);                        // on the tab
std::string WhyNoMatch(std::exception_ptr error, bool with_code = true);  // with_code: of a failed request

}  // namespace game
