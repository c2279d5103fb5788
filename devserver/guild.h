#pragma once

#include "devserver/server.h"
#include "models/player.h"

namespace game::devserver {

std::optional<GuildPlayerIntroModel> GuildOf(const Request& request,
                                             const std::string& player_id);  // none: in no guild

std::vector<std::string> MatesOf(const Request& request, const std::string& player_id);  // by their ids

int LevelOfGuild(const Request& request, const std::string& guild_id);

}  // namespace game::devserver
