#pragma once

#include "devserver/server.h"

namespace game::devserver {

// What a player can have enough of, for a while.
enum class Annoying { GameInvite = 1, Emoticon, GuildInvite };
bool Wants(const Request& reader, Annoying what, const std::string& from);

}  // namespace game::devserver
