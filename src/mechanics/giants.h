#pragma once
// In a season of giants, whoever sings long enough without a miss grows taller than the roofs.

#include "battle/battle_room.h"

namespace game {

enum class Size { Ghost, Normal, Giant };
Size SizeOf(Match& match, const Fighter& fighter);

}  // namespace game
