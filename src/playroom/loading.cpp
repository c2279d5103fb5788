// The scene between the song list and the play room.

#include "content/play_room_bundles.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "playroom/next_scene.h"
#include "playroom/play_load.h"
#include "shell/scene_helper.h"
#include "songs/adventure_files.h"
#include "songs/pictures.h"
#include "songs/song_files.h"
#include "telemetry/crash_report_helper.h"
#include "telemetry/server_log_manager.h"

namespace game {
namespace {
using namespace platform;

constexpr ConfigKey<bool> clean_films{"il_clean_story_video", true, false};

class Loading : public View {
  const std::shared_ptr<Play> play = Play::Latest;
  Text title = ui("title"), artist = ui("artist");
  Image cover = ui("cover"), bar = ui("progress");
  Button back = ui("leave");

  Task<> Start() override {
    DialogManager::DismissAllDialog();
    title = play->Meta().Title;
    artist = play->Meta().Artist;
    if (play->stage) Pictures::Show(cover, play->Meta().Cover);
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
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (!failure) co_return Go();
    bar.SetAmount(0);
    DialogTool::CreateErrorDialog(
        failure, {.doneAction = [this] { Run(); }, .cancelAction = [] { LeaveBy(SceneHelper::ShowMainList); }})
        ->Show();
  }

  Task<> Load() {
    if (!play->stage) {
      CrashReportHelper::Log("Loading: no stage");
      throw UnexpectedException("StageModel must not null");
    }
    if (clean_films())
      for (const VideoType film : {VideoType::Begin, VideoType::End}) DeleteFile(PlayingVideoPath(film));
    play->GiveHp(ABManager::TextOf(ABManager::GetABDict()["extra_blood"]));
    const AdventureSection* section = play->Section();
    if (section) {
      co_await SimpleAssetBundleManager::TryClean();
      co_await AdventureFiles::Bring(*section);
    }
    for (const Interlude& scene : {play->before, play->after})
      if (scene.picture) Pictures::Load(scene.picture->Picture);  // it will be there in time
    play->assets = co_await LoadPlay(play->Meta(), [this](float share) { bar.SetAmount(share); }, Lifetime());
    const auto film = [&](const Interlude& scene, VideoType type) {
      return FetchVideo(play->Meta().Sid, scene.film, type, section, Lifetime());
    };
    const auto before = film(play->before, VideoType::Begin), after = film(play->after, VideoType::End);
    play->before.file = co_await before;
    play->after.file = co_await after;
  }

  void Go() {
    ServerLogManager::OnAppPause();  // a play is a bad time for uploads
    CrashReportHelper::Log("Loading: done");
    if (play->before) LeaveBy([] { SceneHelper::ShowVideoRoomAsync(); });
    else LeaveBy([mode = play->mode] { SceneHelper::ShowPlayRoomAsync(mode); });
  }
};
const SceneType<Loading> kLoading;

}  // namespace
}  // namespace game
