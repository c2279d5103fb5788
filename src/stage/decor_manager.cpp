#include "stage/decor_manager.h"

#include <algorithm>

#include "content/downloads.h"
#include "net/network_helper.h"
#include "roles/own_roles_manager.h"

namespace game {
namespace {

constexpr auto kRoomConfig = "/korvandel/battle/room/config";
constexpr size_t kKeptFiles = 60;

}  // namespace

Task<TemplatePtr> DecorManager::LoadPrefabAsync(DecorModel decor, std::stop_token stop) {
  if (decor.Did == OwnRolesManager::NO_ORNAMENTS) co_return nullptr;
  if (const auto known = loaded_.CheckCacheIfHas(decor.Did)) co_return *known;
  const Bundle bundle =
      co_await AssetUtils::LoadBundleAsync(decor.AnimationAsset, AssetPathCenter::DecorDirectory, std::move(stop));
  const TemplatePtr prefab = Template::Take(bundle, "Decor");
  if (prefab) loaded_.Add(decor.Did, prefab);
  co_return prefab;
}

void DecorManager::CleanAssetIfNeed(int free_megabytes, int wanted_megabytes) {
  if (free_megabytes >= wanted_megabytes) return;
  std::vector<std::pair<int64_t, std::string>> files;
  for (const std::string& path : ListFiles(AssetPathCenter::DecorDirectory, false))
    files.emplace_back(LastAccess(path), path);
  std::ranges::sort(files);
  for (size_t i = 0; i + kKeptFiles < files.size(); ++i) DeleteFile(files[i].second);
}

// --- private rooms ---

Task<std::vector<Goods<DecorModel>>> DecorManager::GetRoomConfigAsync(std::string room_id, std::stop_token stop) {
  struct Reply {
    std::vector<Goods<DecorModel>> decors;
    void Json(JsonFields& f) { f("decors", decors); }
  };
  if (room_id.empty()) throw UnexpectedException("roomID error");
  const auto reply =
      co_await NetworkHelper::SimpleGetRequestAsync<Reply>(kRoomConfig, {{"room_id", room_id}}, std::move(stop));
  reply.ThrowIfRefused();
  co_return reply.Data ? reply.Data->decors : std::vector<Goods<DecorModel>>();
}

Task<> DecorManager::PostRoomConfigAsync(std::string room_id, std::vector<DecorModel> decors, std::stop_token stop) {
  Json dids = Json::Array{};
  for (const DecorModel& decor : decors) dids.Add(decor.Did);
  const Json body =
      Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"type", 0}, {"dids", dids}, {"room_id", room_id}};
  co_await NetworkHelper::SimplePostGetResultRequestAsync(kRoomConfig, {}, body, std::move(stop));
}

}  // namespace game
