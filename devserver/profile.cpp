// The player's wealth, name and name boxes.

#include "devserver/adventure.h"
#include "devserver/belongings.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

constexpr int kNamePrice = 100;  // diamonds

const Route wealth("GET", "/korvandel/user/wealth", [](const Request& request) {
  auto& counts = request.Mine<Belongings>().counts;
  return Ok(platform::WriteJson(UserWealthModel{.Diamond = counts["diamond"], .BfTicket = counts["ticket"]}));
});

const Route profile("GET", "/korvandel/user/profile/v2", [](const Request& request) {
  return Ok(Json::Object{
      {"user", UserOf(request)},
      {"user_ts", 0},
      {"change_name_price", kNamePrice},
      {"play_count", request.Mine<Scores>().plays},
      {"adventure_progress", platform::WriteJson(request.Mine<AdventurePlace>())},
  });
});

const Route boxes("GET", "/korvandel/user/box/list", [](const Request&) {
  return Ok(Json::Object{{"items", Json::Array{}}});
});

// There are no boxes yet but the one that everybody has.
const Route change("POST", "/korvandel/user/profile", [](const Request& request) {
  if (request.body["type"] != Json("name_box") || request.body["box_id"] != Json("__DEFAULT_BOX__"))
    return Refuse(6, "There is no such name box.");
  return Ok(Json::Object{{"result", 0}});
});

}  // namespace
}  // namespace game::devserver
