#pragma once
// The way into an account and out of it, and a new start of the game within the running program.

#include <functional>

#include "foundation/singleton.h"
#include "net/udid_manager.h"
#include "platform/run/task.h"

namespace game {

class LoginManager : public Singleton<LoginManager> {
 public:
  bool IsLoginInvalidDialogShown = false;
  void ShowLoginInvalidDialogWithCleanAUID();  // once, until the player has confirmed it; then the game starts anew
  static void CleanLoginStatus();
  // What the account still owes the server, before another one takes its place: the end of a match. Never throws.
  static inline std::function<Task<>()> Settle = []() -> Task<> { co_return; };
  static void RestartApp();
  // Starts the game anew with another account. The device stays as loud as it was, whoever plays there.
  static void SwitchTo(const SwitchAccountInfo& other);

  // With an account of the platform. One that the server knows already brings its own player, and the game starts anew.
  static Task<> SignIn();
  static Task<> SignOut();        // goes on as somebody new
  static Task<> DeleteAccount();  // after a few days, unless the player signs in again
};

}  // namespace game
