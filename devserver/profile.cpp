// The player's wealth, name and name boxes.

#include "devserver/adventure.h"
#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/festival.h"
#include "devserver/leaderboards.h"
#include "devserver/names.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "models/dynamic_config.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

const Route wealth("GET", "/korvandel/user/wealth", [](const Request& request) {
  auto& counts = request.Mine<Belongings>().counts;
  return Ok(platform::WriteJson(UserWealthModel{
      .Diamond = counts["diamond"], .BfTicket = counts["ticket"], .ChallengePrize = PrizeWaits(request)}));
});

// "set theme lantern_night"; else the game looks so during the festival.
Json Theme(const Request& request) {
  std::string name = Setting(request, "theme").String();
  if (name.empty() && FestivalRuns(request)) name = "lantern_night";
  if (name.empty()) return {};
  return platform::WriteJson(RemoteBundleItemModel{{.Android = BundleOf(request, "themes/" + name)}, "ui_config"});
}

const Route profile("GET", "/korvandel/user/profile/v2", [](const Request& request) {
  return Ok(Json::Object{
      {"user", UserOf(request)},
      {"user_ts", 1},  // odd: rivals look out of the bars, and earned lanes are handed over
      {"ui_config", Theme(request)},
      {"change_name_price", PriceOfAName(request)},
      {"play_count", request.Mine<Scores>().plays},
      {"adventure_progress", platform::WriteJson(request.Mine<AdventurePlace>())},
  });
});

}  // namespace
}  // namespace game::devserver
