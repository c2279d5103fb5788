#pragma once
// Emoticons from player to player, wherever both are. They show as toasts, and can be answered there.

#include "models/player.h"
#include "platform/run/task.h"

namespace game {

Task<> SendPrivateEmoticon(PlayerInfoModel to);  // the player chooses which

}  // namespace game
