// Between the songs of stories and of the adventure: what happens there, told by a film or by a picture with a sentence.

#include "foundation/sounds.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "platform/video/video.h"
#include "playroom/next_scene.h"
#include "playroom/road.h"
#include "shell/scene_helper.h"
#include "shell/screen_wipe.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {
using namespace platform;

class VideoRoom : public View {
  const std::shared_ptr<Play> play = Play::Latest;
  const bool over = play->Passed();
  const Interlude& scene = over ? play->after : play->before;
  Image film = ui("film"), picture = ui("picture");
  Text caption = ui("caption");
  Button next = ui("next");
  Ref<VideoPlayer> player;  // none: a picture
  bool left_ = false;

  void Created() override {
    OpenCurtain(*play);
    next.OnClick([this] { GoOn(); });
    if (!scene.file.empty()) ShowFilm();
    else if (scene.picture) ShowPicture();
  }

  Task<> Start() override {
    if (!scene) GoOn();
    return {};
  }

  void Paused(bool paused) override {  // no film goes on unseen
    if (player && !left_) paused ? player->Pause() : player->Play();
  }

  void ShowFilm() {
    SoundManager::Instance().StopBGM();
    Object(ui("hint")).SetActive(false);
    film.SetActive(true);
    player = film.Add<VideoPlayer>();
    player->sound.SetGroup(GroupName(MixerGroupType::BGM));
    player->ended.Subscribe(this, [this] { GoOn(); });
    player->failed.Subscribe(this, [this](const std::string& why) {
      Tracker::Send("resource_error", "sid_" + play->Meta().Sid + "animation_error", {{"value", why}});
      GoOn();
    });
    player->SetSource(scene.file);
    player->Play();
  }

  void ShowPicture() {
    Object(ui("frame")).SetActive(true);
    Pictures::Load(picture, scene.picture->Picture, {}, picture.Size());
    ScaleTo(picture, 1.08f, 12, Ease::OutSine);
    caption = scene.picture->Caption;
    caption.SetAlpha(0);
    FadeTo(caption, 1, 0.6).After(0.8);
  }

  void GoOn() {
    if (std::exchange(left_, true)) return;
    if (over) return Road::Of(play->mode).go_on(play);
    const auto sing = [mode = play->mode] { LeaveBy([=] { SceneHelper::ShowPlayRoomAsync(mode); }); };
    play->mode == PlayMode::Adventure ? ScreenWipeManager::Instance().FadeIn(sing) : sing();
  }
};
const SceneType<VideoRoom> kVideoRoom;

}  // namespace
}  // namespace game
