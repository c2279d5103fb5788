#pragma once

#include <string>

namespace game {

// Loads a scene; a run that began in the middle, without the screens around the play, ends instead.
void LeaveForScene(const std::string& name);

}  // namespace game
