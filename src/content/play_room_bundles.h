#pragma once
// The files of play rooms: charts, music and the bundles of stages lie side by side in one directory, which is kept
// small.
//
//   const auto bundle = co_await SimpleAssetBundleManager::LoadStage(stage);     // none: the stage has no bundle
//   const TemplatePtr singer = bundle ? Template::Take(*bundle, "BF_selfmade") : nullptr;
//
// The local game server serves the folders of assets/bundles/; a stage names its own with BundleOf(request, "stage").

#include "content/downloads.h"
#include "models/stage.h"

namespace game {

struct SimpleAssetBundleManager {
  static Task<std::string> SimpleDownload(RemoteLocationModel file, std::stop_token stop = {}, Progress progress = {});

  // Downloads and opens what the stage is played with; copies of a bundle share its memory. Modes that keep their
  // stages themselves open them: see Content::OpenStage.
  static Task<std::shared_ptr<Bundle>> LoadStage(StageMetaModel stage, std::stop_token stop = {},
                                                 Progress progress = {});
};

}  // namespace game
