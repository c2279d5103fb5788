#pragma once
// When other players may interrupt the player with what they want of him.

#include "shell/places.h"

namespace game {

bool MayInterrupt();  // he enters no game, waits for no duel, and nothing on the screen is to be seen to its end
[[nodiscard]] Scope KeepOthersOut();  // the latter
bool AwaitsDuel();                    // the answer to his challenge

}  // namespace game
