#pragma once
// Notifications: the player's switch for them, and where a tapped one leads.

#include <functional>

#include "foundation/preferences.h"

namespace game {

struct PushManager {
  enum Choice { NotDetermined, Denied, Authorized };  // by the player; the server is told these numbers
  static inline const PlayerPrefNormalInt Enable{"PushManager.Push_Enable", NotDetermined};
  static bool GetEnable() { return Enable == Authorized; }
  static void SetEnable(bool enable);
  static void Offer();  // asks whether they may come, every other day until the player has chosen

  static inline std::function<void(const std::string& link)> Opened = [](auto&) {};  // once for each tapped link
};

}  // namespace game
