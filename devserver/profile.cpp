// The player's wealth, name and name boxes.

#include "devserver/player.h"
#include "devserver/roles.h"
#include "devserver/server.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

constexpr int kNamePrice = 100;  // diamonds

const Route wealth("GET", "/korvandel/user/wealth", [](const Request& request) {
  const Player& player = request.Mine<Player>();
  return Ok(platform::WriteJson(UserWealthModel{.Diamond = player.diamonds, .BfTicket = player.tickets}));
});

const Route profile("GET", "/korvandel/user/profile/v2", [](const Request& request) {
  const Player& player = request.Mine<Player>();
  const std::string number = std::to_string(100000000 + std::hash<std::string>()(request.account) % 900000000);
  Json user = Json::Object{
      {"auid", request.account},
      {"player_id", number},
      {"screen_name", "Player " + number.substr(5)},
      {"arrow", Json::Object{{"arr_id", "__DEFAULT__"}}},
      {"click_effect", Json::Object{{"ceff_id", "__DEFAULT__"}}},
  };
  for (const auto& [part, choice] : player.chosen) user.Set(part, choice);
  for (const char* part : {"bf", "gf", "revive"}) user.Set(part, ChosenRole(request, part));
  return Ok(Json::Object{
      {"user", user},
      {"user_ts", 0},
      {"change_name_price", kNamePrice},
      {"play_count", player.plays},
      {"adventure_progress", Json::Object{{"chapter_id", player.chapter}, {"section_id", player.section}}},
  });
});

const Route boxes("GET", "/korvandel/user/box/list", [](const Request&) {
  return Ok(Json::Object{{"items", Json::Array{}}});
});

// There are no boxes yet but the one that everybody has.
const Route change("POST", "/korvandel/user/profile", [](const Request& request) {
  if (request.body["type"] != Json("name_box") || request.body["box_id"] != Json("__DEFAULT_BOX__"))
    return Refuse(6, "There is no such name box.");
  request.Mine<Player>().chosen.erase("name_box");
  return Ok(Json::Object{{"result", 0}});
});

}  // namespace
}  // namespace game::devserver
