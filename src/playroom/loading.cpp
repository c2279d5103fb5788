// The scene between the song list and the play room: loads all that the play needs.

#include "content/play_room_bundles.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/sounds.h"
#include "net/ab_manager.h"
#include "platform/tree/scene.h"
#include "playroom/gamepad.h"
#include "playroom/next_scene.h"
#include "playroom/play_load.h"
#include "shell/scene_helper.h"
#include "shell/user_profile_manager.h"
#include "songs/play_room_center.h"
#include "songs/song_files.h"
#include "songs/storaged_sprites_manager.h"
#include "telemetry/crash_report_helper.h"
#include "telemetry/server_log_manager.h"

namespace game {
namespace {
using namespace platform;

class Loading : public View {
  Text title = ui("title"), artist = ui("artist");
  Image cover = ui("cover"), bar = ui("progress");
  float chart = 0, music = 0;  // how much of each is there

  Task<> Start() override {
    DialogManager::DismissAllDialog();
    if (const auto stage = PlayRoomCenter::Instance().CurrentPlayingStageModel()) {
      title = stage->MetaModel.Title;
      artist = stage->MetaModel.Artist;
      StoragedSpritesManager::LoadTexture(cover, stage->MetaModel);
    }
    return Run();
  }

  Task<> Run() {
    std::exception_ptr failure;
    try {
      co_await Load();
    } catch (const std::exception&) { failure = std::current_exception(); }
    if (!failure) co_return Go();
    chart = music = 0;
    DialogTool::CreateErrorDialog(failure, {.doneAction =
                                                [this](BaseDialog& dialog) {
                                                  dialog.DismissWithOKSE();
                                                  Run();
                                                },
                                            .cancelAction =
                                                [](BaseDialog& dialog) {
                                                  dialog.DismissWithCancelSE();
                                                  LeaveBy(SceneHelper::ShowMainList);
                                                }})
        ->Show();
  }

  Task<> Load() {
    PlayRoomCenter& center = PlayRoomCenter::Instance();
    const auto playing = center.CurrentPlayingStageModel();
    if (!playing) {
      CrashReportHelper::Log("Loading: no stage");
      throw UnexpectedException("StageModel must not null");
    }
    const StageMetaModel stage = playing->MetaModel;
    center.GameType = stage.GetPlayType();
    center.PrepareHp(ABManager::TextOf(ABManager::GetABDict()["extra_blood"]));

    co_await SimpleAssetBundleManager::TryClean();
    std::vector<Task<>> others{LoadSkin()};
    for (const auto& load : PlayLoad::All()) others.push_back(load(stage));
    const Task<BeatmapModel> beatmap = FetchBPMAsync(
        stage, [this](float share) { chart = share; }, Lifetime());
    const std::string file = co_await FetchBPMDAsync(
        stage, [this](float share) { music = share; }, center.CurrentPlayMode == PlayMode::Adventure, Lifetime());
    ResourceWrapper loaded{co_await beatmap, co_await LoadAudio(file)};
    co_await All(std::move(others));

    SoundManager::SaveLatestSongFilePath(file);
    center.Prepare(std::move(loaded));
    chart = music = 1;
  }

  Task<> LoadSkin() {
    const UserModel* user = UserProfileManager::Instance().User();
    const auto skin = user ? GamePadResourceManager::LoadConfig(user->Arrow, user->ClickEffect, Lifetime())
                           : GamePadResourceManager::LoadConfig({}, {});
    PlayRoomCenter::Instance().Asset<GamePadAppearanceConfig>() =
        std::make_shared<GamePadAppearanceConfig>(co_await skin);
  }

  void Go() {
    const PlayRoomCenter& center = PlayRoomCenter::Instance();
    ServerLogManager::OnAppPause();  // a play is a bad time for uploads
    CrashReportHelper::Log("Loading: done");
    if (!center.beginVideoPath.empty()) LeaveBy([] { SceneHelper::ShowVideoRoomAsync(); });
    else LeaveBy([&] { SceneHelper::ShowPlayRoomAsync(center.CurrentPlayMode); });
  }

  void Frame() override { bar.SetAmount(0.1f * chart + 0.9f * music); }
};
const SceneType<Loading> kLoading;

}  // namespace
}  // namespace game
