#pragma once

#include <string>

namespace game {

// Readies a song of the generated content for the play room, without a server. Throws std::runtime_error.
void PrepareSong(const std::string& name, const std::string& difficulty);

// The same for a battle against a recorded singer. Without a name the first song is taken.
void PrepareBattle(const std::string& name, const std::string& difficulty);

}  // namespace game
