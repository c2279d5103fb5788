#pragma once
// The characters that players bring into a battle: up to three singers each, with what stands around them.

#include "battle/match.h"

namespace game {

// Of all fighters who have none yet. Who can't be had is left out; a team without anybody gets the singer whom everyone
// has. With them the match knows how long they take to arrive.
Task<> LoadTeams(std::shared_ptr<Match> match);

}  // namespace game
