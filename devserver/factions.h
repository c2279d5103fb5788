#pragma once
// The two sides of a season. Whoever sings as BF sings for one, whoever sings as the boss for the other.

#include "devserver/server.h"
#include "models/stage.h"

namespace game::devserver {

inline int FactionOf(PlayType side) { return side == PlayType::Boss ? -1 : 1; }

struct Side {
  const char *name, *color, *leads, *rules;  // the last two are said when it is ahead in the city
};
struct Sides {
  const char* about;
  Side boss, bf;
};
const Sides& SidesOf(int season);  // by its number

}  // namespace game::devserver
