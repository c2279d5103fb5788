#pragma once

#include "devserver/server.h"
#include "models/player.h"

namespace game::devserver {

std::optional<GuildPlayerIntroModel> GuildOf(const Request& request,
                                             const std::string& player_id);  // none: in no guild

int LevelOfGuild(const Request& request, const std::string& guild_id);

}  // namespace game::devserver
