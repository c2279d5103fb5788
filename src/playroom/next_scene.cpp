#include "playroom/next_scene.h"

#include <stdexcept>

#include "platform/scene.h"

namespace game {

void LeaveBy(const std::function<void()>& way) {
  try {
    way();
  } catch (const std::invalid_argument&) { platform::QuitApp(); }
}

}  // namespace game
