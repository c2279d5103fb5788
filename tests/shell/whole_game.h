#pragma once
// The game from its first screen on, against the local server.

#include "platform/data/preferences.h"
#include "shell/scene_helper.h"
#include "tests/net/local_game.h"

namespace game {

class WholeGame : public LocalGame {
 protected:
  void SetUp() override {
    End();  // what other tests have left
    LocalGame::SetUp();
    PlayerPrefsSaveManager::Save();  // nothing on the disk either
    SetScreenSize({1080, 1920});
    Run();
  }
  static void Run() { LoadScene("Splash"); }
  // What was not on the disk is lost.
  static void Kill() {
    End();
    PlayerPrefsSaveManager::DeleteAll();
    ReopenPrefs();
  }
  static bool Shows(const char* widget) {
    return FramesUntil([=] { return static_cast<bool>(FindVisible(widget)); });
  }
  static void Frames(int count) {
    FramesUntil([&] { return count-- == 0; });
  }
  static bool ReachesHome() {
    return FramesUntil([] { return SceneHelper::IsInScene("MainRoom"); });
  }
};

}  // namespace game
