#include "songs/song_files.h"

#include "content/play_room_bundles.h"
#include "net/udid_manager.h"
#include "songs/adventure_files.h"
#include "songs/cipher.h"
#include "telemetry/tracker.h"

namespace game {

using namespace platform;

namespace {

struct Source {
  std::string sid;
  RemoteLocationModel file;
  const char* kind;  // as the log calls it
  bool adventure;
};

void TellOfFault(const Source& source, const std::string& what) {
  if (!source.adventure) return;
  Tracker::Send("adventure_asset_load", source.kind + what,
                {{"free_disk_space", FreeSpaceMB()},
                 {"udid", UDIDManager::UDID()},
                 {"sid", source.sid},
                 {"url", source.file.URLStr},
                 {"md5", source.file.MD5}});
}

Task<std::string> Download(Source source, Progress progress, std::stop_token stop) {
  if (!source.adventure)
    co_return co_await SimpleAssetBundleManager::SimpleDownload(source.file, std::move(stop), std::move(progress));
  std::string path = AdventureFiles::Path(source.file);
  co_await AssetUtils::DownloadAsync(source.file, path, std::move(stop), std::move(progress));
  co_return path;
}

Task<std::string> FetchDeciphered(Source source, Progress progress, std::stop_token stop) {
  const std::string path = co_await Download(source, std::move(progress), std::move(stop));
  std::string sealed = co_await OnWorker([path] { return ReadFile(path); });
  const std::string name = GetFileName(source.file.URLStr);
  std::string bytes = co_await DecryptorAsync(name, std::move(sealed));
  if (!bytes.empty()) co_return bytes;
  DeleteFile(path);  // the next try downloads it again
  TellOfFault(source, "_decryptor_fail");
  throw std::runtime_error("the file cannot be deciphered: " + name);
}

// For players that open a file.
Task<> WriteDeciphered(Source source, std::string path, Progress progress, std::stop_token stop) {
  std::string bytes = co_await FetchDeciphered(source, std::move(progress), std::move(stop));
  try {
    co_await OnWorker([path, bytes = std::move(bytes)] { WriteFile(path, bytes); });
  } catch (const FileError&) {
    TellOfFault(source, "_write_decryptor_data_fail");
    throw;
  }
}

Task<BeatmapModel> FetchChart(Source source, Progress progress, std::stop_token stop) {
  const std::string text = co_await FetchDeciphered(source, std::move(progress), std::move(stop));
  try {
    co_return co_await OnWorker([text] { return StageJsonParser::ParseFromJsonString(text); });
  } catch (const std::exception&) {
    TellOfFault(source, "_deserialize_json_fail");
    throw;
  }
}

}  // namespace

Task<BeatmapModel> FetchBPMAsync(StageMetaModel stage, Progress progress, bool adventure, std::stop_token stop) {
  return FetchChart({stage.Sid, stage.Beatmap, "beatmap", adventure}, std::move(progress), std::move(stop));
}

Task<std::string> FetchBPMDAsync(StageMetaModel stage, Progress progress, bool adventure, std::stop_token stop) {
  const std::string path = PlayingBPMDPath(adventure);
  co_await WriteDeciphered({stage.Sid, stage.BeatmapData, "music", adventure}, path, std::move(progress),
                           std::move(stop));
  co_return "file://" + path;
}

Task<std::string> FetchVideo(std::string sid, RemoteLocationModel film, VideoType type, bool adventure,
                             std::stop_token stop) {
  if (!film.Exists()) co_return "";
  const std::string path = PlayingVideoPath(type);
  const char* kind = type == VideoType::Begin ? "begin_video" : "end_video";
  co_await WriteDeciphered({std::move(sid), std::move(film), kind, adventure}, path, {}, std::move(stop));
  co_return path;
}

Task<> Preload(ChapterModel song, std::stop_token stop) {
  const StageMetaModel& stage = song.Stage.MetaModel;
  std::vector<RemoteLocationModel> files{stage.Beatmap, stage.BeatmapData, song.BeginAnimation, song.EndAnimation};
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

}  // namespace game
