#include "content/play_room_bundles.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "net/app_config_manager.h"
#include "platform/data/digest.h"

namespace game {
namespace {

constexpr ContentPath kVideos{"/bg_video"};

constexpr ConfigKey<bool> kTraces{"tc_1", false};

void Trace(const std::string& label, const std::string& path) {  // from any thread
  Post([=] {
    if (kTraces()) Report::Event("debug_t", label, Json::Object{{"value", path}}, "");
  });
}

void CleanDirectory(const std::string& directory, const AssetCacheConfig& rules) {
  struct File {
    int64_t used;
    std::string path;
  };
  std::vector<File> files;
  for (const std::string& path : ListFiles(directory)) files.push_back({LastAccess(path), path});
  std::ranges::stable_sort(files, {}, &File::used);
  const int64_t free = FreeSpaceMB();
  const int surplus = int(files.size()) - rules.FilesKept(free, int(files.size()));
  const char* const why = rules.ShortOfSpace(free) ? "_3" : "_2";
  for (int i = 0; i < surplus; ++i) {
    const std::string& path = files[size_t(i)].path;
    Trace(std::string("prepare_delete") + why, path);
    DeleteFile(path);
    Trace(std::string("deleted") + why, path);
  }
}

}  // namespace

AssetCacheConfig AssetCacheConfig::Now() {
  static constexpr ConfigKey<bool> by_space{"il_clean_space", true, false}, by_count{"il_clean_file_count", false};
  static constexpr ConfigKey<int> space{"il_clean_csmb", 300}, most{"il_clean_asset_max", 40, 40, -1},
      fewest{"il_clean_asset_min", 8, 8, -1}, once{"il_clean_once_num", 15};
  return {by_space(), by_count(), space(), most(), fewest(), once()};
}

bool AssetCacheConfig::ShortOfSpace(int64_t free_mb) const {
  return IsCleanAssetCacheWithSpace &&
         (free_mb < CheckSpaceNum || (free_mb == CheckSpaceNum && IsCleanAssetCacheWithFileCount));
}
int AssetCacheConfig::FilesKept(int64_t free_mb, int files) const {
  if (ShortOfSpace(free_mb))
    return CleanAssetBundleFileMinCount < 0 ? files : std::min(files, CleanAssetBundleFileMinCount);
  const int most = CleanAssetBundleFileMaxCount;
  if (!IsCleanAssetCacheWithFileCount || most < 0 || files <= most) return files;
  return std::max(1, most - OnceCleanNum);
}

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

Task<std::string> SimpleAssetBundleManager::GetVideoPath(Bundle bundle, std::string name) {
  const std::string part = name + "_video";
  if (!SafeName(part) || !bundle.Has(part)) co_return "";
  co_return co_await OnWorker([=]() -> std::string {
    const auto film = bundle.Take(part);
    if (!film || film->empty()) return "";
    // Another bundle of the match may have another film of that name.
    const std::string path = std::string(kVideos) + "/" + part + "_" + Md5(*film) + ".mp4";
    if (!FileExists(path)) WriteFile(path, *film);
    return path;
  });
}

void SimpleAssetBundleManager::CleanBgVideo() { DeleteDirectory(kVideos); }

Task<> SimpleAssetBundleManager::TryClean(AssetCacheConfig rules) {
  std::vector<std::function<void()>> cleaners{
      [=] { CleanDirectory(AssetPathCenter::DefaultDownloadAssetsDirectory, rules); }};
  if (FreeSpaceMB() < rules.CheckSpaceNum)
    for (const auto& [name, files] : SpareFiles::All())
      cleaners.push_back([remove = files->remove, next = AppState::Mode] { remove(next); });
  for (auto& cleaner : cleaners) {
    try {
      co_await OnWorker(std::move(cleaner));
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
}

}  // namespace game
