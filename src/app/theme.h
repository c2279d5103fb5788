#pragma once
// What a season adds to a battle without a server: phases, guests, attacks.

#include "battle/match.h"
#include "devserver/songs.h"

namespace game {

// By its name, such as "ink_and_chalk", or by its theme's number; a larger number is an old season. Throws
// std::runtime_error.
void AddTheme(Match& match, const std::string& season, const std::vector<devserver::Song::Phase>& phases);
bool NotBeaten(const Match& match);  // the player's side, by points: no server tells it

}  // namespace game
