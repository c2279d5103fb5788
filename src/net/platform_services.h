#pragma once
// Whether the outside services for analytics, crash reports and remote configuration are there. Asked once, at the first
// use.

#include "foundation/singleton.h"

namespace game {

class PlatformServicesHelper : public Singleton<PlatformServicesHelper> {
 public:
  static void Init() { Instance(); }
  static Task<> WaitInitFinish() { return Instance().check_; }  // never fails
  static bool IsAvailable() { return Instance().available_; }

 private:
  Task<> Check();
  bool available_ = false;
  Task<> check_ = Check();
};

}  // namespace game
