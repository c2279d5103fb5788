#include "versus/hub/season_background.h"

#include "content/season_hotfix_manager.h"
#include "foundation/hooks.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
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

// --- festivals; an item without an address: none ---

std::optional<HolidayBackgroundReplacementModel> Festival() {
  if (!AppState::Season || AppConfigManager::Plain()) return std::nullopt;
  return AppDynamicConfigManager::TryGetHolidayBackgroundReplacementModel(
      AppState::Season->Told["activity"]["activity_id"].String());
}
RemoteBundleItemInfo OwnPicture() {
  const auto festival = Festival();
  return festival && festival->BackgroundPrefabPack ? festival->BackgroundPrefabPack->ToInfo() : RemoteBundleItemInfo();
}
RemoteBundleItemInfo CommonPicture() {
  const auto festival = Festival();
  if (!festival || !festival->BackgroundPack) return {};
  const Json& activity = AppState::Season->Told["activity"];
  const int64_t end = std::max(activity["close_ts"].Int(), activity["introduce_close_ts"].Int());
  if (AppState::ServerTime() >= end) return {};
  return {festival->BackgroundPack->RemoteLocation().value_or(RemoteLocationModel()), "vs_panel_bg"};
}

Task<TemplatePtr> LoadPicture(RemoteBundleItemInfo item, std::string directory) {
  if (!item.Model.Exists()) co_return nullptr;
  co_return co_await GetItem(std::move(item), std::move(directory));
}
PreloadRequest<> Request(RemoteBundleItemInfo (*wanted)(), std::string directory) {
  return {wanted, [=](RemoteBundleItemInfo item) { return LoadPicture(std::move(item), directory); }};
}

}  // namespace

SeasonBackground::SeasonBackground()
    : festival_{Request(OwnPicture, AssetPathCenter::HolidayDialogDirectory),
                Request(CommonPicture, AssetPathCenter::HolidayTextureDirectory)} {}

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
  for (PreloadRequest<>& request : festival_) {
    const auto picture = co_await DropError(request.LoadRemote());
    if (!picture || !*picture) continue;
    object.DestroyChildren();
    (*picture)->Make(object);
    co_return;
  }
}

}  // namespace game
