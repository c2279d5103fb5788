#include "versus/hub/season_background.h"

#include "content/season_hotfix_manager.h"
#include "foundation/hooks.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "platform/tree/template.h"

namespace game {
namespace {

// By the rank of the sides; 0 stands in for those that have none.
Object MakePicture(const SeasonHotfix& hotfix, int64_t rank, Object parent) {
  const Json& pictures = hotfix.overrides["vsPanelBgOverride"];
  const Json& own = pictures[std::to_string(rank)];
  const std::string name = (own.IsNull() ? pictures["0"] : own).String();
  const TemplatePtr picture = Template::Take(hotfix.bundle, name);
  return picture ? picture->Make(parent) : Object();
}

}  // namespace

Task<> SeasonBackground::Refresh() {
  const SeasonHotfixPtr hotfix = co_await SeasonHotfixManager::Instance().Main.LoadAsync();
  object.DestroyChildren();
  Object picture;
  if (hotfix && AppState::Season && !AppConfigManager::SHMS())
    Guarded([&] { picture = MakePicture(*hotfix, AppState::Season->WorldFactionRank["current_rank"].Int(), object); });
  if (!picture) MakeLayout("VersusBackground", object);
}

}  // namespace game
