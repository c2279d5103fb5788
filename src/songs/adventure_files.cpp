#include "songs/adventure_files.h"

#include <algorithm>

#include "content/play_room_bundles.h"
#include "foundation/hooks.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kTimeout = 120;  // s

constexpr ContentPath kCurrent{"/download/adventure/current"}, kNext{"/download/adventure/next"};
std::stop_source next_download;
Task<> bringing_next;

// The digest comes from the server and becomes a name.
std::string PathIn(const std::string& directory, const RemoteLocationModel& file) {
  const bool digest =
      file.MD5.size() == 32 && std::ranges::all_of(file.MD5, [](unsigned char c) { return std::isxdigit(c); });
  if (!digest) throw std::invalid_argument("no digest: " + file.MD5);
  return directory + "/" + file.MD5;
}

struct Part {
  RemoteLocationModel file;
  const char *missed, *took;  // in the log
};
std::vector<Part> PartsOf(const AdventureSection& section) {
  return {{section.StageBundle(), "is_load_assetbundle", "assets_load_cost_time"},
          {section.Stage.BeatmapData, "is_load_music", "music_cost_time"},
          {section.BeginAnimation, "is_load_begin_video", "begin_video_cost_time"},
          {section.EndAnimation, "is_load_end_video", "end_video_cost_time"},
          {section.Stage.Beatmap, "is_load_beat_map", "beat_map_cost_time"}};
}

// Gives the time that it took in ms; none for what was there.
Task<std::optional<int64_t>> Download(RemoteLocationModel file, std::string directory, std::stop_token stop) {
  if (!file.Exists()) co_return std::nullopt;
  const std::string path = PathIn(directory, file);
  if (co_await AssetUtils::IsAssetOkAsync(path, file.MD5)) co_return std::nullopt;
  const int64_t begun = UnixTimeMs();
  co_await AssetUtils::DownloadAsync(std::move(file), path, std::move(stop), {}, kTimeout);
  co_return UnixTimeMs() - begun;
}

void Note(Json::Object& report, const Part& part, std::optional<int64_t> took) {
  report.emplace_back(part.missed, took.has_value());
  report.emplace_back(part.took, took.value_or(0));
}

Task<> BringAhead(AdventureSection section, std::stop_token stop) {
  Json::Object report;
  for (const Part& part : PartsOf(section)) Note(report, part, co_await Download(part.file, kNext, stop));
  Tracker::Send("game", "loading", report);
}

const SpareFiles kSpare{"adventure", [](PlayMode next) {
                          if (next != PlayMode::Adventure) AdventureFiles::Clean();
                        }};

const Install kInstalled([] { Content::OpenStage[PlayMode::Adventure] = AdventureFiles::OpenStage; });

}  // namespace

std::string AdventureFiles::Path(const RemoteLocationModel& file) { return PathIn(kCurrent, file); }

Task<> AdventureFiles::Bring(AdventureSection section) {
  const std::vector<Part> parts = PartsOf(section);
  std::vector<Task<std::optional<int64_t>>> downloads;
  for (const Part& part : parts) downloads.push_back(Download(part.file, kCurrent, {}));
  Json::Object report;
  for (size_t i = 0; i < parts.size(); ++i) Note(report, parts[i], co_await downloads[i]);
  Tracker::Send("game", "loading", report);
}

Task<std::optional<Bundle>> AdventureFiles::OpenStage(StageMetaModel stage) {
  const RemoteLocationModel file = stage.GameConfig ? stage.GameConfig->CurrentAsset() : RemoteLocationModel();
  if (!file.Exists()) co_return std::nullopt;
  co_await Download(file, kCurrent, {});
  co_return co_await AssetUtils::LoadBundleFromPath(Path(file));
}

Task<> AdventureFiles::BringNext(AdventureSection section) {
  if (!bringing_next.Ended()) co_return;
  next_download = std::stop_source();
  bringing_next = BringAhead(std::move(section), next_download.get_token());
  try {
    co_await bringing_next;
  } catch (const std::exception&) {}  // its own loading tells the player
}

Task<> AdventureFiles::TakeNext() {
  next_download.request_stop();
  try {
    co_await OnWorker([current = std::string(kCurrent), next = std::string(kNext)] {
      if (!DirectoryExists(next)) return;  // what there is may be sung again
      DeleteDirectory(current);
      MoveFile(next, current);
    });
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

void AdventureFiles::Clean() { DeleteDirectory(AssetPathCenter::AdventureDownloadAssetsDirectory); }

}  // namespace game
