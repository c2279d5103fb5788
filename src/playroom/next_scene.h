#pragma once

#include <functional>

namespace game {

struct Play;

// Leaves the play by a way of SceneHelper.
void LeaveBy(const std::function<void()>& way);

// The screens of an adventure come from behind the screen wipe.
void OpenCurtain(const Play& play);

}  // namespace game
