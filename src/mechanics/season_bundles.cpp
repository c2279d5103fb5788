#include "mechanics/season_bundles.h"

#include <set>

#include "battle/load.h"
#include "content/downloads.h"

namespace game {
namespace {

struct Loaded : std::map<std::string, Bundle> {  // by address
  std::set<std::string> asked;                   // once for each
};

struct Kind {
  const char* member;  // that names it, in the records of a match
  ContentPath directory;
};
constexpr Kind kKinds[] = {{"animation", AssetPathCenter::NPCDirectory},
                           {"win_animation", AssetPathCenter::WinActionDirectory},
                           {"pk_bar", AssetPathCenter::VSPKSliderCacheDirectory},
                           {"resource", AssetPathCenter::DefaultDownloadAssetsDirectory}};

using Wanted = std::map<std::string, std::pair<RemoteLocationModel, ContentPath>>;  // by address
void Gather(const Json& about, Wanted& wanted) {
  for (const Json& item : about.Items()) Gather(item, wanted);
  for (const auto& [name, value] : about.Members()) {
    const auto kind = std::ranges::find(kKinds, name, &Kind::member);
    if (kind == std::end(kKinds)) Gather(value, wanted);
    if (kind == std::end(kKinds) || !value.IsObject()) continue;  // what there may be, there need not be
    if (const auto file = FromJson<RemoteLocationModel>(value); file.Exists())
      wanted.insert_or_assign(file.URLStr, std::pair(file, kind->directory));
  }
}

Task<> Load(std::shared_ptr<Loaded> loaded, RemoteLocationModel file, std::string directory) {
  try {
    const Bundle bundle = co_await AssetUtils::LoadBundleAsync(file, directory);
    loaded->insert_or_assign(file.URLStr, bundle);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

Task<> LoadAll(std::shared_ptr<Match> match) {
  auto& loaded = match->loaded.Of<Loaded>();
  if (!loaded) loaded = std::make_shared<Loaded>();
  Wanted wanted;
  for (const Json& effect : match->detail.Path("team_vs.god_effects").Items())
    Gather(Json::Object{{"win_animation", effect}}, wanted);
  for (const char* part : {"npcs", "pk_phases_v2", "switches"}) Gather(match->detail[part], wanted);
  std::vector<Task<>> loads;
  for (const auto& [url, file] : wanted)
    if (loaded->asked.insert(url).second) loads.push_back(Load(loaded, file.first, file.second));
  co_await All(std::move(loads));
}
const MatchLoad kLoadAll(LoadAll);

}  // namespace

std::optional<Bundle> SeasonBundle(Match& match, const Json& location) {
  const auto loaded = match.loaded.Of<Loaded>();
  if (!loaded) return std::nullopt;
  const auto found = loaded->find(location["url"].String());
  return found == loaded->end() ? std::nullopt : std::optional(found->second);
}

}  // namespace game
