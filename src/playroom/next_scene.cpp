#include "playroom/next_scene.h"

#include "platform/scene.h"

namespace game {

void LeaveForScene(const std::string& name) {
  try {
    platform::LoadScene(name);
  } catch (const std::invalid_argument&) {
    platform::QuitApp();
  }
}

}  // namespace game
