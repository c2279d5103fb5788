#pragma once

#include <memory>
#include <string>

#include "devserver/server.h"

namespace game {

// Tells the game which server to talk to. Without an origin it is the local one, which lives as long as the result. Its
// port is chosen unless it is given.
std::unique_ptr<devserver::Server> Connect(const std::string& origin, int port);

void KeepConsoleLog(const std::string& address);  // and sends it there when a step asks for it

void SetWorld(const std::string& name, const std::string& value);  // of the local server: see devserver/control.h

}  // namespace game
