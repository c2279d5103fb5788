// The scene between the song list and the play room.

#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/sounds.h"
#include "net/ab_manager.h"
#include "platform/tree/scene.h"
#include "playroom/next_scene.h"
#include "playroom/play_load.h"
#include "shell/scene_helper.h"
#include "songs/storaged_sprites_manager.h"
#include "telemetry/crash_report_helper.h"
#include "telemetry/server_log_manager.h"

namespace game {
namespace {
using namespace platform;

class Loading : public View {
  const std::shared_ptr<Play> play = Play::Latest;
  Text title = ui("title"), artist = ui("artist");
  Image cover = ui("cover"), bar = ui("progress");
  Button back = ui("leave");

  Task<> Start() override {
    DialogManager::DismissAllDialog();
    title = play->Meta().Title;
    artist = play->Meta().Artist;
    if (play->stage) StoragedSpritesManager::LoadTexture(cover, play->Meta());
    back.OnClick([] {
      SoundManager::Instance().Play(SoundType::Back);
      LeaveBy(SceneHelper::ShowMainList);
    });
    return Run();
  }

  Task<> Run() {
    std::exception_ptr failure;
    try {
      co_await Load();
    } catch (const std::exception&) { failure = std::current_exception(); }
    if (!failure) co_return Go();
    bar.SetAmount(0);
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
    if (!play->stage) {
      CrashReportHelper::Log("Loading: no stage");
      throw UnexpectedException("StageModel must not null");
    }
    play->GiveHp(ABManager::TextOf(ABManager::GetABDict()["extra_blood"]));
    play->assets = co_await LoadPlay(
        play->Meta(), [this](float share) { bar.SetAmount(share); }, Lifetime());
  }

  void Go() {
    ServerLogManager::OnAppPause();  // a play is a bad time for uploads
    CrashReportHelper::Log("Loading: done");
    if (!play->begin_video.empty()) LeaveBy([] { SceneHelper::ShowVideoRoomAsync(); });
    else LeaveBy([mode = play->mode] { SceneHelper::ShowPlayRoomAsync(mode); });
  }
};
const SceneType<Loading> kLoading;

}  // namespace
}  // namespace game
