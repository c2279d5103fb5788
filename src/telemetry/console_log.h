#pragma once
// What a test build has said, for its makers: kept in the file "Log.txt", and sent to them when a tester asks for it.

#include <string>

#include "platform/run/task.h"

namespace game {

struct ConsoleLog {
  // Where to, and with which password: settings of the test build, never part of the code.
  static inline std::string Address, Password;

  static void Begin();                          // keeps what comes from now on; the file of an earlier run goes
  static void Add(const std::string& message);  // from the main thread
  static std::string Text();                    // all of it
  static Task<> Upload(std::string text, std::string about);  // throws
};

}  // namespace game
