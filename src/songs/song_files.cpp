#include "songs/song_files.h"

#include "content/play_room_bundles.h"
#include "songs/cipher.h"

namespace game {

using namespace platform;

namespace {

Task<std::string> FetchDeciphered(RemoteLocationModel file, Progress progress, std::stop_token stop) {
  const std::string path =
      co_await SimpleAssetBundleManager::SimpleDownload(file, std::move(stop), std::move(progress));
  std::string sealed = co_await OnWorker([path] { return ReadFile(path); });
  std::string bytes = co_await DecryptorAsync(GetFileName(file.URLStr), std::move(sealed));
  if (!bytes.empty()) co_return bytes;
  DeleteFile(path);  // the next try downloads it again
  throw std::runtime_error("the file cannot be deciphered: " + GetFileName(file.URLStr));
}

}  // namespace

Task<BeatmapModel> FetchBeatmap(RemoteLocationModel chart, Progress progress, std::stop_token stop) {
  const std::string text = co_await FetchDeciphered(std::move(chart), std::move(progress), std::move(stop));
  co_return co_await OnWorker([text] { return StageJsonParser::ParseFromJsonString(text); });
}

Task<BeatmapModel> FetchBPMAsync(StageMetaModel stage, Progress progress, std::stop_token stop) {
  return FetchBeatmap(std::move(stage.Beatmap), std::move(progress), std::move(stop));
}

Task<std::string> FetchBPMDAsync(StageMetaModel stage, Progress progress, bool adventure, std::stop_token stop) {
  const std::string path = PlayingBPMDPath(adventure);
  std::string music = co_await FetchDeciphered(stage.BeatmapData, std::move(progress), std::move(stop));
  co_await OnWorker([path, music = std::move(music)] { WriteFile(path, music); });
  co_return "file://" + path;
}

Task<> PreloadStage(StageMetaModel stage, std::stop_token stop) {
  std::vector<RemoteLocationModel> files{stage.Beatmap, stage.BeatmapData};
  if (stage.GameConfig) files.push_back(stage.GameConfig->CurrentAsset());
  for (const RemoteLocationModel& file : files)
    if (file.Exists()) co_await SimpleAssetBundleManager::SimpleDownload(file, stop);
}

std::string PlayingBPMDPath(bool adventure) {
  return PersistentDirectory() + (adventure ? "/qarvbpmdadvtmp" : "/qarvbpmdtmp");
}

std::string PlayingVideoPath(VideoType type) {
  return PersistentDirectory() + (type == VideoType::Begin ? "/qarvbeginvideotmp.mp4" : "/qarvendvideotmp.mp4");
}

std::string GetFullPathForSavedTemp(const std::string& file_name) {
  return "file://" + PersistentDirectory() + '/' + file_name;
}

}  // namespace game
