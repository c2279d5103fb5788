#include "playroom/play_load.h"

#include "content/play_room_bundles.h"
#include "foundation/app_state.h"
#include "foundation/sounds.h"
#include "playroom/gamepad.h"
#include "shell/user_profile_manager.h"
#include "songs/song_files.h"

namespace game {
namespace {

Task<> LoadSkin(StageMetaModel, std::shared_ptr<PlayAssets> assets) {
  const UserModel* user = UserProfileManager::Instance().User();
  const auto skin = user ? GamePadResourceManager::LoadConfig(user->Arrow, user->ClickEffect)
                         : GamePadResourceManager::LoadConfig({}, {});
  assets->Of<GamePadAppearanceConfig>() = std::make_shared<GamePadAppearanceConfig>(co_await skin);
}
const PlayLoad kSkin(LoadSkin);

Task<> Try(Task<> ornament) {
  try {
    co_await ornament;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace

Task<std::shared_ptr<PlayAssets>> LoadPlay(StageMetaModel stage, std::function<void(float)> progress,
                                           std::stop_token stop) {
  const auto assets = std::make_shared<PlayAssets>();
  const auto shares = std::make_shared<std::pair<float, float>>();  // of the chart, of the music
  const auto part = [=](float std::pair<float, float>::* which) {
    return [=](float share) {
      (*shares).*which = share;
      progress(0.1f * shares->first + 0.9f * shares->second);
    };
  };
  co_await SimpleAssetBundleManager::TryClean();
  std::vector<Task<>> looks;
  for (const auto& [load, kind] : PlayLoad::All())
    looks.push_back(kind == PlayLoad::Ornament ? Try(load(stage, assets)) : load(stage, assets));
  const bool adventure = AppState::Mode == PlayMode::Adventure;
  const Task<BeatmapModel> chart = FetchBPMAsync(stage, part(&std::pair<float, float>::first), adventure, stop);
  const std::string file = co_await FetchBPMDAsync(stage, part(&std::pair<float, float>::second), adventure, stop);
  assets->chart = co_await chart;
  assets->music = co_await LoadAudio(file);
  co_await All(std::move(looks));
  SoundManager::SaveLatestSong(file, assets->chart.Bpm);
  co_return assets;
}

}  // namespace game
