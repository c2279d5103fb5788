#include "playroom/next_scene.h"

#include <stdexcept>

#include "platform/tree/scene.h"

namespace game {

void LeaveBy(const std::function<void()>& way) {
  try {
    way();
  } catch (const std::invalid_argument&) {  // there is no such screen
    platform::QuitApp();
  }
}

}  // namespace game
