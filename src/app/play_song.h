#pragma once

#include <string>

namespace game {

// Readies a song of the generated content for the play room, without a server. Throws std::runtime_error.
void PrepareSong(const std::string& name, const std::string& difficulty);

}  // namespace game
