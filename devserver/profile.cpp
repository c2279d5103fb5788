// The player's wealth, name and name boxes.

#include "devserver/player.h"
#include "devserver/server.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

const Route wealth("GET", "/korvandel/user/wealth", [](const Request& request) {
  const Player& player = request.Mine<Player>();
  return Ok(platform::WriteJson(UserWealthModel{.Diamond = player.diamonds, .BfTicket = player.tickets}));
});

}  // namespace
}  // namespace game::devserver
