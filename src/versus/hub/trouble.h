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

const char* OnTab(Trouble trouble);  // keys of texts
const char* InSearch(Trouble trouble);
std::string WhyNoMatch(std::exception_ptr error);  // the text of a search, with the code of a failed request

}  // namespace game
