#include "playroom/next_scene.h"

#include <stdexcept>

#include "platform/tree/scene.h"
#include "shell/screen_wipe.h"
#include "songs/play.h"

namespace game {

void LeaveBy(const std::function<void()>& way) {
  try {
    way();
  } catch (const std::invalid_argument&) {  // there is no such screen
    platform::QuitApp();
  }
}

void OpenCurtain(const Play& play) {
  ScreenWipeManager& curtain = ScreenWipeManager::Instance();
  if (play.mode != PlayMode::Adventure) return curtain.ReadyToIn();
  curtain.ReadyToOut();
  curtain.FadeOut();
}

}  // namespace game
