// What a season changes of the game's looks: what lies behind the tab Versus, and behind its teams.

#include <algorithm>

#include "devserver/config.h"
#include "devserver/content.h"
#include "devserver/season.h"
#include "models/dynamic_config.h"

namespace game::devserver {
namespace {

constexpr const char* kSeasons[] = {  // in assets/bundles/versus/
    "street_and_sea", "ink_and_chalk", "the_last_tram", "salt_and_sugar", "big_and_small", "confetti_and_brooms"};

const ConfigSection looks("season_hotfix_bundle", [](const Request& request) {
  Json seasons = Json::Object{};
  const SeasonTime now = SeasonOf(request);
  for (const int next : {0, 1}) {  // a game that stays open reaches the next one
    const std::string season = kSeasons[(now.number + next - 1) % std::size(kSeasons)];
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
