#pragma once
// Passes the datagrams of live plays on among those who have the same token.

#include <string>

#include "devserver/server.h"

namespace game::devserver {

void OpenRelay(Server& server, const std::string& token);
void Relay(Server& server, std::string_view datagram);  // of one of the server's own players
void CloseRelay(Server& server, const std::string& token);

}  // namespace game::devserver
