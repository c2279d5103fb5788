#pragma once

#include <functional>

namespace game {

// Leaves by a way of SceneHelper. A run that plays one song has no screens around it, and ends where they would follow.
void LeaveBy(const std::function<void()>& way);

}  // namespace game
