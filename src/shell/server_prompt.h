#pragma once

#include "platform/run/task.h"
#include "platform/tree/view.h"

namespace game {

// A message of the server to all players: "Tonight we rebuild the harbour." Each is shown once, or at every start as
// long as the server repeats it.
Task<> ShowServerPrompt(Component& screen);  // ends with the screen

}  // namespace game
