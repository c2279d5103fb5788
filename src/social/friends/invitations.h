#pragma once
// Into a game with a friend: the player opens a room and brings him in, or follows his invitation.

#include "models/player.h"
#include "platform/run/task.h"

namespace game {

Task<> AskWhatToPlay(PlayerInfoModel with);  // the modes that have rooms; the chosen one opens, and he is invited

}  // namespace game
