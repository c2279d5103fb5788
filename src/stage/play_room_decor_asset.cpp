#include "stage/play_room_decor_asset.h"

#include "net/app_config_manager.h"
#include "roles/own_roles_manager.h"

namespace game {
namespace {

Task<TemplatePtr> LoadChoice(RoleDecorModel choice, std::stop_token stop) {
  try {
    if (choice.Type == RoleDecorType::GF && choice.Role)
      co_return co_await OwnRolesManager::Instance().LoadGFDecorPrefabAsync(*choice.Role, stop);
    if (choice.Type == RoleDecorType::Decor && choice.Decor)
      co_return co_await DecorManager::Instance().LoadPrefabAsync(*choice.Decor, stop);
  } catch (const std::exception&) {
    if (stop.stop_requested()) throw;
    ReportError(std::current_exception());
  }
  co_return nullptr;
}

}  // namespace

Task<std::shared_ptr<PlayRoomDecorAsset>> PlayRoomDecorAsset::LoadPrefabs(std::optional<RoleModel> role,
                                                                          std::stop_token stop) {
  auto asset = std::make_shared<PlayRoomDecorAsset>();
  if (!AppConfigManager::DecorEnable() || !role || !role->RoleLocationDecorInfoDict) co_return asset;
  std::vector<std::pair<DecorLocation, RoleLocationDecorInfo>> places;
  std::vector<Task<TemplatePtr>> loads;
  for (const auto& [location, info] : *role->RoleLocationDecorInfoDict) {
    if (!info.RoleDecor) continue;
    places.emplace_back(location, info);
    loads.push_back(LoadChoice(*info.RoleDecor, stop));
  }
  const std::vector<TemplatePtr> loaded = co_await All(std::move(loads));
  for (size_t i = 0; i < places.size(); ++i) asset->DecorPrefabs[places[i].first] = {loaded[i], places[i].second};
  co_return asset;
}

}  // namespace game
