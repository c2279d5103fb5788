#pragma once
// Into a game with others: the player opens a room and brings somebody in, or follows an invitation.

#include <optional>

#include "models/locations.h"
#include "models/player.h"
#include "platform/run/task.h"

namespace game {

// Offers the modes whose rooms are open now. The chosen one opens, for a guild's members if it has an id, and the guest is
// invited.
Task<> AskWhatToPlay(std::optional<PlayerInfoModel> guest, std::string guild = "");

std::string NameOfRoom(AppLocation mode, std::optional<int> side);  // "3 vs 3  Street"

}  // namespace game
