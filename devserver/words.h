#pragma once

#include "devserver/server.h"

namespace game::devserver {

// Features write English. What assets/texts/LANGUAGE/server.json knows of it is told in the player's language.
Reply InLanguageOf(const Request& request, Reply reply);

// The same for what a web socket tells.
Json MessageInLanguageOf(const Request& request, const Json& message);

// The same for one text, where a member holds other things, too.
std::string InLanguageOf(const Request& request, const std::string& text);

}  // namespace game::devserver
