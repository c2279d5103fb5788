#pragma once

#include <functional>

namespace game {

// Leaves the play by a way of SceneHelper.
void LeaveBy(const std::function<void()>& way);

}  // namespace game
