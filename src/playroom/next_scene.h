#pragma once

#include <functional>

namespace game {

// Leaves the play by a way of SceneHelper. A run that plays one song, without a server, ends there.
void LeaveBy(const std::function<void()>& way);
inline bool OneSongOnly = false;

}  // namespace game
