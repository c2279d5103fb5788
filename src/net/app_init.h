#pragma once
// What the boot knows of the player's consent. Both are read before the game's own settings are loaded.

#include "platform/data/preferences.h"

namespace game {

struct AppInitHelper {
  static bool UseIDFAAvailable() {  // a new value counts from the next run on
    static const bool available = Prefs().GetInt(kGDPR) == 1;
    return available;
  }
  static void SetGDPR(bool asked) { Prefs().SetInt(kGDPR, asked); }

  static bool NeedAwaitGDPR() { return Prefs().GetInt(kAwait, 1) == 1; }
  static void SetNeedAwaitGDPR(bool wait) { Prefs().SetInt(kAwait, wait); }

 private:
  static constexpr const char *kGDPR = "UDIDManager_GDPRKEY", *kAwait = "AWAIT_GDPR_KEY";
};

}  // namespace game
