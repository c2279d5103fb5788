#pragma once
// What the server hands out by itself. The game claims mails one after the other when the player is at the versus tab.

#include "devserver/server.h"

namespace game::devserver {

enum class MailLook { Plain, Season, TopRank };

// Prizes are named as in prizes.h.
void SendMail(const Request& to, MailLook look, std::vector<std::string> prizes, const std::string& text = "");

}  // namespace game::devserver
