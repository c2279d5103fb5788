#pragma once
// Whether the outside services for analytics, crash reports and remote configuration are there. Asked once in a run.

#include "platform/task.h"

namespace game {

struct PlatformServicesHelper {
  static void Init();
  static Task<> WaitInitFinish();  // starts the check, too; never fails
  static bool IsInitFinish();
  static bool IsAvailable();
};

}  // namespace game
