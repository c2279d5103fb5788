// The player's characters and the look of the lanes: so far only those that come with the game.

#include "devserver/player.h"
#include "devserver/server.h"

namespace game::devserver {
namespace {

const Route own("GET", "/korvandel/role/own", [](const Request&) {
  const Json none = Json::Array{};
  return Ok(Json::Object{{"bfs", none}, {"revives", none}, {"gfs", none}, {"decors", none}});
});

// A role comes as its id, or as an object with the id and its decorations.
const Route choose("POST", "/korvandel/role/config", [](const Request& request) {
  for (const char* part : {"bf", "gf", "revive"}) {
    const Json& choice = request.body[part];
    if (!choice.IsNull()) request.Mine<Player>().chosen[part].Set("rid", choice.IsObject() ? choice["rid"] : choice);
  }
  return Ok();
});

const Route collection("GET", "/korvandel/role/collection", [](const Request&) {
  return Ok(Json::Object{{"roles", Json::Array{}}});
});

const Route collected("POST", "/korvandel/role/unlocking/v2",
                      [](const Request&) { return Refuse(6, "There is no such collection."); });

const Route skins("GET", "/korvandel/gamepad/list", [](const Request&) {
  return Ok(Json::Object{{"bundles", Json::Array{Json::Object{{"type", 0}}}}});
});

const Route skin("POST", "/korvandel/gamepad/config", [](const Request& request) {
  Player& player = request.Mine<Player>();
  player.chosen["arrow"] = Json::Object{{"arr_id", request.body["arr_id"]}};
  player.chosen["click_effect"] = Json::Object{{"ceff_id", request.body["ceff_id"]}};
  return Ok();
});

}  // namespace
}  // namespace game::devserver
