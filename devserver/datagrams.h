#pragma once
// Passes the datagrams of live plays on among those who have the same token.

#include <string>

#include "devserver/server.h"

namespace game::devserver {

void OpenRelay(Server& server, const std::string& token);
void CloseRelay(Server& server, const std::string& token);

}  // namespace game::devserver
