#pragma once
// The two sides of a season. Whoever sings as BF sings for one, whoever sings as the boss for the other.

#include "devserver/server.h"
#include "models/stage.h"

namespace game::devserver {

inline int FactionOf(PlayType side) { return side == PlayType::Boss ? -1 : 1; }

const char* AboutSides(int season);  // by its number

}  // namespace game::devserver
