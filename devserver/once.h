#pragma once

#include <functional>

#include "devserver/server.h"

namespace game::devserver {

// An order is served once, however often it is sent, and always gets its first reply; its "client_id" tells.
//
//   const Route buy("POST", "/korvandel/shop/goods/purchase", Once([](const Request& request) { ... }));
std::function<Reply(const Request&)> Once(std::function<Reply(const Request&)> serve);

}  // namespace game::devserver
