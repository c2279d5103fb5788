// The player's characters, who dance above the song list in time with the menu music, and a rival. In a layout:
//   object stage +HomeStage
// It is as large as its parent allows.

#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "roles/wardrobe.h"
#include "stage/role_decor_container.h"

namespace game {
namespace {
using namespace platform;

constexpr float kHeight = 5.7f, kLeastWidth = 5.9f, kMostWidth = 9;  // of what shows of the stage, in its units

class HomeStage : public Component {
  void Created() override {
    Stand("BG_1");
    partner_ = Object::Make("partner", object).Add<RoleDecorContainer>();
    rival_ = MovingPart(Stand("BOSS_selfmade")).Add<SingerAnimator>();
    singer_ = Object::Make("singer", object).Add<RoleDecorContainer>();
    for (RoleDecorContainer* role : {partner_, singer_}) {
      role->LoadRoleFinishEvent = [](auto&, auto&, Object loaded) { Appear(loaded); };
      role->LoadDecorFinishEvent = [](auto&, auto, auto&, Object loaded) { Appear(loaded); };
    }
  }
  Object Stand(const char* name) { return Template::Find(name)->Make(object); }
  static void Appear(Object loaded) {
    loaded.SetAlpha(0);
    FadeTo(loaded, 1, 0.2);
  }

  void Shown() override {  // they may have changed
    bpm_ = SoundManager::BGMBpm();
    const OwnRolesManager& own = OwnRolesManager::Instance();
    partner_->LoadRole(own.selectGf->Role, AniTypes::Gf);
    singer_->LoadRoleWithDecor(own.selectedRole->ConstructPreviewingBF(), Wardrobe::Instance().Worn(Wardrobe::kOwn));
  }

  void Frame() override {
    const Vec2 room = object.Parent().Size();
    object.SetScale(std::clamp(room.y / kHeight, room.x / kMostWidth, room.x / kLeastWidth));
    const AudioSource& music = SoundManager::Instance().audioBGM;
    const double seconds = music.Playing() ? music.Position() : RunningTime();
    const int beat = static_cast<int>(seconds * bpm_ / 60);
    if (std::exchange(beat_, beat) == beat) return;
    if (auto* partner = partner_->GetRoleAnimator<PartnerAnimator>()) partner->PlayIdleIfNeed();
    if (auto* singer = singer_->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
    singer_->PlayDecorsIdleIfNeed();
    rival_->PlayIdleIfNeed();
  }

  RoleDecorContainer *partner_ = nullptr, *singer_ = nullptr;
  SingerAnimator* rival_ = nullptr;
  float bpm_ = 0;  // of the menu music
  int beat_ = 0;
};
const LayoutComponent<HomeStage> kHomeStage("HomeStage");

}  // namespace
}  // namespace game
