// The configurations of the app.

#include "devserver/config.h"

#include "devserver/server.h"

namespace game::devserver {
namespace {

const Route app("GET", "/app_config", [](const Request& request) {
  return Ok(Json::Object{
      {"shms", false},
      {"gbjc", true},
      {"decor_enable", true},
      {"websocket", Json::Object{{"general_ws_url", request.server->SocketOrigin() + "/ws/home"}}},
  });
});

const Route dynamic("GET", "/app_config/dynamic", [](const Request& request) {
  return Lasting(Ok(request.Common<DynamicConfig>().sections));
});

}  // namespace
}  // namespace game::devserver
