#pragma once

#include "devserver/server.h"

namespace game::devserver {

// Features write English. What assets/texts/LANGUAGE/server.json knows of it is told in the player's language.
Reply InLanguageOf(const Request& request, Reply reply);

}  // namespace game::devserver
