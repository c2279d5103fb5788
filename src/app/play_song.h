#pragma once

#include <string>

#include "models/files.h"

namespace game {

// Readies a song of the generated content for the play room, without a server. Throws std::runtime_error.
void PrepareSong(const std::string& name, const std::string& difficulty);

// The same for a battle with recorded singers, half of them on the player's side; more than six sing together against the
// Lull. Without a name the first song is taken.
constexpr int kMostSingers = 9;
void PrepareBattle(const std::string& name, const std::string& difficulty, int singers, const std::string& theme);

RemoteLocationModel Publish(const std::string& folder);  // of assets/bundles, as others get it from the server

}  // namespace game
