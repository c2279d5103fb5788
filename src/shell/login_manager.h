#pragma once
// The end of a session that the server refuses, and a new start of the game within the running program.

#include "foundation/singleton.h"

namespace game {

class LoginManager : public Singleton<LoginManager> {
 public:
  bool IsLoginInvalidDialogShown = false;
  void ShowLoginInvalidDialogWithCleanAUID();  // once, until the player has confirmed it; then the game starts anew
  static void CleanLoginStatus();
  static void RestartApp();
};

}  // namespace game
