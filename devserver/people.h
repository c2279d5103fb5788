#pragma once
// Players as the others see them: those who are really there, and those whom the server plays.

#include "devserver/server.h"

namespace game::devserver {

std::string PlayerId(const std::string& account);
Json UserOf(const Request& who);                             // name and characters
Json BotUser(const Request& whom, const std::string& name);   // to be met by this player

}  // namespace game::devserver
