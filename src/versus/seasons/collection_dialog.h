#pragma once

#include "content/directories.h"
#include "content/remote_resource.h"
#include "foundation/dialog.h"
#include "net/app_dynamic_config_manager.h"

namespace game {

// The dialog of a collection: its season may bring one of its own. None when that can't be had, and the player gives up.
template <class Dialog>
Task<Dialog*> MakeCollectionDialog(std::string id) {
  const auto known = AppDynamicConfigManager::TryGetDynamicCollectionListModel(id);
  if (!known || !known->Prefab) co_return DialogManager::GetDialog<Dialog>();
  const auto made = co_await WithRetry(
      [look = known->Prefab->ToInfo()] { return CreateDialog<Dialog>(look, AssetPathCenter::SeasonDialogDirectory); });
  co_return made.value_or(nullptr);
}

}  // namespace game
