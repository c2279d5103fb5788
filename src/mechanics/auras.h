#pragma once
// A look from a fact: singers of the side that rules the season glow, and gods hover in a light of their own.

#include "stage/actor.h"

namespace game {

[[nodiscard]] Scope Exalt(Ref<Actor> singer);  // strikes as gods do, until the scope closes

}  // namespace game
