// What a season changes of the game's looks: what lies behind the tab Versus, and behind its teams.

#include <algorithm>

#include "devserver/config.h"
#include "devserver/content.h"
#include "devserver/season.h"
#include "models/dynamic_config.h"

namespace game::devserver {
namespace {

const ConfigSection looks("season_hotfix_bundle", [](const Request& request) {
  Json seasons = Json::Object{};
  const SeasonTime now = SeasonOf(request);
  for (const int next : {0, 1}) {  // a game that stays open reaches the next one
    const std::string season = OfSeason(kSeasons, now.number + next);
    const std::vector<std::string> drawn = BundleNames("versus");
    if (std::ranges::find(drawn, season) == drawn.end()) continue;
    SeasonHotfixBundleConfigModel looks;
    RemoteBundleItemModel& main = looks.Main.emplace();
    main.Name = "hotfix";
    main.Android = BundleOf(request, "versus/" + season);
    looks.TeamVS = main;
    seasons.Set(std::to_string(now.id + next), platform::WriteJson(looks));
  }
  return seasons;
});

}  // namespace
}  // namespace game::devserver
