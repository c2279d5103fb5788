#pragma once

#include <functional>

#include "devserver/server.h"

namespace game::devserver {

// An order is served once, however often it is sent, and always gets its first reply; its "client_id" tells.
std::function<Reply(const Request&)> Once(std::function<Reply(const Request&)> serve);

//   const Order buy("/korvandel/shop/goods/purchase", [](const Request& request) { ... });
struct Order : Route {
  Order(const std::string& path, std::function<Reply(const Request&)> serve);
};

}  // namespace game::devserver
