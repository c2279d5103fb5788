#include "content/season_hotfix_manager.h"

#include "content/remote_resource.h"
#include "foundation/app_state.h"
#include "net/app_dynamic_config_manager.h"
#include "platform/tree/template.h"
#include "platform/tree/view.h"

namespace game {
namespace {

SeasonHotfixPtr TakeHotfix(const Bundle& bundle, const std::string& name) {
  const auto record = bundle.Take(name + ".json");
  return record ? std::make_shared<SeasonHotfix>(bundle, Json::Parse(*record)) : nullptr;
}

}  // namespace

Object SeasonHotfixManager::Draw(const char* group, const std::string& name, Object parent) {
  if (const SeasonHotfixPtr hotfix = Instance().Main.CachedAsset()) {
    const std::string own = hotfix->overrides[group][name].String();
    if (const TemplatePtr drawing = own.empty() ? nullptr : Template::Take(hotfix->bundle, own))
      return drawing->Make(parent);
  }
  return Layout::Find(name) ? MakeLayout(name, parent) : Object();
}

RemoteBundleItemInfo SeasonHotfixSlot::Wanted() const {
  const auto season = AppDynamicConfigManager::TryGetSeasonHotfixBundleModel(AppState::SeasonID());
  return season && *season.*source_ ? (*season.*source_)->ToInfo() : RemoteBundleItemInfo();
}

void SeasonHotfixSlot::StartPreload() {
  const RemoteLocationModel file = Wanted().Model;
  if (!file.Exists()) return;
  KeepOneInDirectory(file, directory_);
  DropError(AssetUtils::LoadBundleAsPathAsync(file, directory_));
}

Task<SeasonHotfixPtr> SeasonHotfixSlot::LoadAsync() {
  const RemoteBundleItemInfo item = Wanted();
  if (cached_ && item == item_) co_return cached_;
  cached_.reset();
  if (!item.Model.Exists()) co_return nullptr;
  const auto loaded = co_await WithRetry([item, directory = directory_] {
    KeepOneInDirectory(item.Model, directory);
    return GetItem(item, directory, {}, &TakeHotfix);
  });
  item_ = item;
  co_return cached_ = loaded.value_or(nullptr);
}

}  // namespace game
