#include "versus/seasons/media.h"

#include "content/downloads.h"
#include "content/remote_resource.h"
#include "foundation/hint_tags.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "shell/season.h"
#include "songs/cipher.h"

namespace game {
namespace {

constexpr ContentPath kDirectory = AssetPathCenter::IntroduceDownloadAssetsDirectory;
constexpr int kLongest = 120;  // s, for one file

std::map<std::string, std::string> readable;  // copies that this run has deciphered, by the files' digests

std::vector<RemoteLocationModel> FilesOf(const SeasonGuideModel& guide) {
  std::vector<RemoteLocationModel> files;
  for (const SingleDisplayPages& page : guide.Pages)
    if (page.Resource && page.Resource->Exists()) files.push_back(*page.Resource);
  if (guide.Dialog && guide.Dialog->BackgroundMusic && guide.Dialog->BackgroundMusic->Exists())
    files.push_back(*guide.Dialog->BackgroundMusic);
  return files;
}

Task<> BringFile(RemoteLocationModel file) {
  if (readable.contains(file.MD5)) co_return;
  const std::string kept = co_await AssetUtils::LoadBundleAsPathAsync(file, kDirectory, {}, {}, kLongest);
  const std::string bytes =
      co_await DecryptorAsync(GetFileName(file.URLStr), co_await OnWorker([=] { return ReadFile(kept); }));
  if (bytes.empty()) {
    DeleteFile(kept);  // so that it comes anew
    throw UnexpectedException("can't be deciphered: " + file.URLStr);
  }
  const std::string path = kept + ".mp4";
  co_await OnWorker([=] { WriteFile(path, bytes); });
  readable[file.MD5] = path;
}

Task<> BringAll(SeasonGuideModel guide) {
  for (const SingleDisplayPages& page : guide.Pages)  // nobody waits for pictures: the pages bring them, too
    if (const auto& picture = page.RemotePrefabOverride; picture && picture->Android)
      AssetUtils::LoadBundleAsPathAsync(*picture->Android, AssetPathCenter::DefaultDownloadAssetsDirectory);
  std::vector<Task<>> loads;
  for (const RemoteLocationModel& file : FilesOf(guide)) loads.push_back(BringFile(file));
  for (const Task<>& load : loads) co_await load;
}

// Of the present season, unless the player has seen them, and of the next one.
void Prepare() {
  const int season = AppState::SeasonID();
  if (season < 1 || AppConfigManager::Plain()) return;
  std::vector<RemoteLocationModel> wanted;
  for (const int id : {season, season + 1}) {
    const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(id);
    if (!guide) continue;
    const auto files = FilesOf(*guide);
    wanted.insert(wanted.end(), files.begin(), files.end());
    if (HintTagHelper::CurrentModel.ShowedIntroduceVideo != id) SeasonMedia::Bring(*guide);
  }
  KeepInDirectory(wanted, kDirectory);
}
const Scope kPrepare = Seasons::Fetched.Subscribe(Prepare);

}  // namespace

Task<> SeasonMedia::Bring(const SeasonGuideModel& guide) {
  static std::map<int, Task<>> running;  // by season
  Task<>& load = running[guide.Season];
  if (load.Ended()) load = BringAll(guide);
  return load;
}

std::string SeasonMedia::PathOf(const std::optional<RemoteLocationModel>& file) {
  const auto found = file ? readable.find(file->MD5) : readable.end();
  return found == readable.end() ? "" : found->second;
}

}  // namespace game
