#pragma once
// A god who was called into a battle, while it loads.

#include "online/room.h"
#include "platform/tree/object.h"

namespace game {

void ShowGodCall(Object place, const Room& room);  // by whom, and what for. Nothing, where nobody was called

void ShowNoGod(Object place);  // he was called in vain: somebody else is the rival

}  // namespace game
