#pragma once

#include "devserver/server.h"
#include "models/player.h"

namespace game::devserver {

// Of the player with this id, as the one who asks sees him; none when nobody has it.
std::optional<PlayerInfoModel> CardOf(const Request& request, const std::string& id);

void Meet(const Request& request, const std::string& id);  // in a battle

// Of this player, to the one who asks.
Relation RelationTo(const Request& request, const std::string& id);

}  // namespace game::devserver
