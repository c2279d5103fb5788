#pragma once
// Players as the others see them: those who are really there, and those whom the server plays.

#include <optional>

#include "devserver/server.h"
#include "models/role.h"

namespace game::devserver {

std::string PlayerId(const std::string& account);
Json UserOf(const Request& who);  // name and characters

// Those whom the server plays.
inline constexpr const char* kBots[] = {"Juno", "Marek", "Ayumi", "Tobias", "Nia",   "Oskar", "Leila",
                                        "Ravi", "Ines",  "Kofi",  "Mina",   "Pavel", "Zoe",   "Hugo",
                                        "Sana", "Emil",  "Rosa",  "Jin",    "Vera",  "Noor"};
Json BotUser(const Request& whom, const std::string& name);  // to be met by this player

// Whoever has a song of his own, or is met as a boss, sings as himself. All others look like a singer of the shop.
RoleModel FigureOf(const Request& whom, const std::string& name);
bool HasFigure(const std::string& name);  // of his own, and drawn

std::vector<std::string> PlayerIds(Server& server);                             // of all who were ever here
std::optional<Request> PlayerOf(Server& server, const std::string& player_id);  // as if this player asked something

}  // namespace game::devserver
