#pragma once
// The files of play rooms: charts, music and the bundles of stages lie side by side in one directory, which is kept
// small.
//
//   const auto bundle = co_await SimpleAssetBundleManager::LoadStage(stage);     // none: the stage has no bundle
//   const TemplatePtr singer = bundle ? Template::Take(*bundle, "BF_selfmade") : nullptr;
//
// The local game server serves the folders of assets/bundles/; a stage names its own with BundleOf(request, "stage").

#include "content/downloads.h"
#include "models/locations.h"
#include "models/stage.h"
#include "platform/run/registry.h"

namespace game {

// How many of the files stay.
struct AssetCacheConfig {
  bool IsCleanAssetCacheWithSpace = true, IsCleanAssetCacheWithFileCount = false;
  int CheckSpaceNum = 300;  // free MB
  int CleanAssetBundleFileMaxCount = 40, CleanAssetBundleFileMinCount = 8;
  int OnceCleanNum = 15;  // more than needed, so that not every play cleans

  static AssetCacheConfig Now();
  bool ShortOfSpace(int64_t free_mb) const;
  int FilesKept(int64_t free_mb, int files) const;
};

// Other files that go when the device is nearly full; they come again when they are needed.
//   const SpareFiles kDecors{"decors", [](PlayMode next) { ... }};
struct SpareFiles : platform::Registered<SpareFiles> {
  std::function<void(PlayMode next)> remove;  // on a worker
};

struct SimpleAssetBundleManager {
  static Task<std::string> SimpleDownload(RemoteLocationModel file, std::stop_token stop = {}, Progress progress = {});

  // Downloads and opens what the stage is played with; copies of a bundle share its memory. Modes that keep their
  // stages themselves open them: see Content::OpenStage.
  static Task<std::shared_ptr<Bundle>> LoadStage(StageMetaModel stage, std::stop_token stop = {},
                                                 Progress progress = {});

  // A background may have a video, the bundle's part NAME_video. Written out once for the player of videos; gives the
  // path, or "". They are cleaned when the next play begins.
  static Task<std::string> GetVideoPath(Bundle bundle, std::string name);
  static void CleanBgVideo();

  // Deletes what was not used for longest, by the rules of the server, and spare files. Before the downloads of a play;
  // never fails.
  static Task<> TryClean(AssetCacheConfig rules = AssetCacheConfig::Now());
};

}  // namespace game
