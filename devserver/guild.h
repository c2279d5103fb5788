#pragma once

#include "devserver/server.h"
#include "models/player.h"

namespace game::devserver {

std::optional<GuildPlayerIntroModel> GuildOf(const Request& request,
                                             const std::string& player_id);  // none: in no guild

}  // namespace game::devserver
