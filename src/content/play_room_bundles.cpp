#include "content/play_room_bundles.h"

#include "foundation/hooks.h"

namespace game {

Task<std::string> SimpleAssetBundleManager::SimpleDownload(RemoteLocationModel file, std::stop_token stop,
                                                           Progress progress) {
  return AssetUtils::LoadBundleAsPathAsync(std::move(file), AssetPathCenter::DefaultDownloadAssetsDirectory,
                                           std::move(stop), std::move(progress), 0);
}

Task<std::shared_ptr<Bundle>> SimpleAssetBundleManager::LoadStage(StageMetaModel stage, std::stop_token stop,
                                                                  Progress progress) {
  if (const auto own = Content::OpenStage.find(AppState::Mode); own != Content::OpenStage.end()) {
    auto bundle = co_await own->second(stage);
    co_return bundle ? std::make_shared<Bundle>(std::move(*bundle)) : nullptr;
  }
  const RemoteLocationModel file = stage.GameConfig ? stage.GameConfig->CurrentAsset() : RemoteLocationModel();
  if (file.URLStr.empty()) co_return nullptr;
  const std::string path = co_await SimpleDownload(file, std::move(stop), std::move(progress));
  co_return std::make_shared<Bundle>(co_await AssetUtils::LoadBundleFromPath(path));
}

}  // namespace game
