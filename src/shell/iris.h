#pragma once

#include <string>

namespace game {

// Closes a circle around the middle of the screen, shows the scene and opens it again. One that is asked for meanwhile
// comes in its place.
void GoThroughIris(const std::string& scene, bool anew = false);  // anew: also when it shows already

}  // namespace game
