// The three configurations of the app.

#include "devserver/player.h"
#include "devserver/server.h"
#include "platform/digest.h"

namespace game::devserver {
namespace {

// The client keeps these replies and asks only whether they are still the same.
Reply Lasting(Reply reply) {
  reply.headers["ETag"] = platform::Md5(reply.body);
  return reply;
}

const Route app("GET", "/app_config", [](const Request& request) {
  return Ok(Json::Object{
      {"shms", kSHMS},
      {"gbjc", true},
      {"websocket", Json::Object{{"general_ws_url", request.server->SocketOrigin() + "/ws/home"}}},
  });
});

const Route dynamic("GET", "/app_config/dynamic", [](const Request&) {
  return Lasting(Ok(Json::Object{{"localized_string", Json::Object{}}}));
});

const Route advertisements("GET", "/app_config/advertise", [](const Request&) { return Lasting(Ok()); });

}  // namespace
}  // namespace game::devserver
