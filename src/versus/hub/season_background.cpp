#include "versus/hub/season_background.h"

#include "content/season_hotfix_manager.h"
#include "meta/holiday/holiday.h"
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

RemoteBundleItemInfo OfFestival() {  // without an address: none
  const auto look = HolidayTimes::Now().Grounds();
  return look && look->BackgroundPrefabPack ? look->BackgroundPrefabPack->ToInfo() : RemoteBundleItemInfo();
}
Task<TemplatePtr> LoadPicture(RemoteBundleItemInfo item) {
  if (!item.Model.Exists()) co_return nullptr;
  co_return co_await GetItem(std::move(item), AssetPathCenter::HolidayDialogDirectory);
}

}  // namespace

SeasonBackground::SeasonBackground() : festival_(OfFestival, LoadPicture) {}

Task<> SeasonBackground::Refresh() {
  celebrates_.Cancel();
  const SeasonHotfixPtr hotfix = co_await SeasonHotfixManager::Instance().Main.LoadAsync();
  object.DestroyChildren();
  Object picture;
  if (hotfix && AppState::Season && !AppConfigManager::Plain())
    Guarded([&] {
      picture = MakePicture(*hotfix, AppState::Season->Told["world_faction_rank"]["current_rank"].Int(), object);
    });
  if (!picture) MakeLayout("VersusBackground", object);
  celebrates_ = Celebrate();  // nobody waits for its download
}

Task<> SeasonBackground::Celebrate() {
  auto picture = (co_await DropError(festival_.LoadRemote())).value_or(nullptr);
  if (!picture) picture = co_await HolidayPicture("vs_panel_bg");
  if (!picture) co_return;
  object.DestroyChildren();
  picture->Make(object);
}

}  // namespace game
