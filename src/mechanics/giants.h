#pragma once
// In a season of giants, whoever sings long enough without a miss grows taller than the roofs.

#include "battle/battle_room.h"

namespace game {

enum class Size { Ghost, Small, Normal, Giant };  // small: beside a giant
Size SizeOf(Match& match, const Fighter& fighter);
void Enlarge(Match& match, const Fighter& fighter);  // in the old season in which one has to ask for it

}  // namespace game
