#pragma once
// Who plays, as the server knows it: the device and the account. Every request carries both.

#include "foundation/preferences.h"
#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

// One of the two. A transfer takes the account over from another device at the next start.
struct SwitchAccountInfo {
  std::string Auid, TransferID;
};

// The server closes features to some groups of players.
struct SHHelper {
  static inline const PlayerPrefNormalBool SH{"Game_Launch_SH", true};
};

struct UDIDManager {
  static std::string UDID();  // "" until the server has given one
  static std::string AUID();
  static std::string TransferID();
  static bool IsReady() { return !UDID().empty() && !AUID().empty(); }

  static Task<> TryFetchAsync();  // asks the server for what is missing; throws when three attempts fail
  static std::optional<Json> TryConsumeTransferInfo();  // of a transfer that has just succeeded

  // Both keep what belongs to the device, and forget the rest.
  static void UpdateUser(const SwitchAccountInfo& to);
  static void ClearAllPlayerPref();

  static inline const PlayerPrefNormalBool SignedIn{"Pref.SignIn.IsSignIn", false};
  static inline const PlayerPrefNormalInt SignInPlatform{"Pref.SignIn.LastSignInPlatform", -1};  // 1 or 3; -1: none
  static inline const PlayerPrefNormalInt TutorialShown{"Pref.BeginnerGuider.Showed", 0};  // never to a known player

  static void CleanAUID();
};

}  // namespace game
