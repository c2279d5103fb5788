// The characters that dance above the song list, in time with the menu music. In a layout:  object stage +HomeStage
// It is as large as its parent allows.

#include "foundation/sounds.h"
#include "platform/template.h"
#include "songs/play_room_center.h"

namespace game {
namespace {
using namespace platform;

constexpr float kMenuBpm = 100;  // of the music before any song was played
constexpr float kHeight = 5.7f, kLeastWidth = 5.9f, kMostWidth = 9;  // of what shows of the stage, in its units

class HomeStage : public Component {
  void Created() override {
    for (const char* name : {"BG_1", "GF_selfmade", "BOSS_selfmade", "BF_selfmade"})
      if (const TemplatePtr figure = Template::Find(name)) figures_.emplace_back(MovingPart(figure->Make(object)));
  }
  void Frame() override {
    const Vec2 room = object.Parent().Size();
    object.SetScale(std::clamp(room.y / kHeight, room.x / kMostWidth, room.x / kLeastWidth));
    const float bpm = PlayRoomCenter::Instance().BPM;
    const AudioSource& music = SoundManager::Instance().audioBGM;
    const double seconds = music.Playing() ? music.Position() : RunningTime();
    const int beat = static_cast<int>(seconds * (bpm > 0 ? bpm : kMenuBpm) / 60);
    if (std::exchange(beat_, beat) == beat) return;
    for (const Animator& figure : figures_)
      if (!figure.Loops()) figure.Trigger("Idle");
  }
  std::vector<Animator> figures_;
  int beat_ = 0;
};
const LayoutComponent<HomeStage> kHomeStage("HomeStage");

}  // namespace
}  // namespace game
