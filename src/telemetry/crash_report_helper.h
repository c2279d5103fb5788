#pragma once
// Errors that nobody expected. Without a service that takes them they stand on the standard error.

#include "platform/run/task.h"

namespace game {

struct CrashReportHelper {
  static Task<> Init();                      // tells the service who plays, and where
  static void Log(const std::string& line);  // goes with the next error
  static void LogNonFatalCrash(std::exception_ptr error);
};

}  // namespace game
