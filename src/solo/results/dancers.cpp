// Who has just sung dances on the right of the result, the partner on the left. After a lost song they hang their heads.
// In a layout:  object dancers +Dancers

#include "platform/tree/layout.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "songs/play.h"
#include "stage/role_decor_container.h"

namespace game {
namespace {
using namespace platform;

constexpr float kSize = 96, kAside = 356;                // of a unit of the stage; from the middle
constexpr Vec2 kSinger{1.6f, 0.6f}, kPartner{0, 1.25f};  // where their templates stand
constexpr double kBeat = 0.5;                            // seconds
constexpr int kUp = 2;                                   // the lane: there is no room beside them
constexpr int kOften = 12, kSeldom = 10;                 // beats of their joy, then one jump in so many

class Dancers : public Component {
  void Created() override {
    object.SetScale(kSize);
    const OwnRolesManager& own = OwnRolesManager::Instance();
    const auto& stage = Play::Latest->stage;
    const bool own_singer = OwnRolesHelper::GetTrackActualBF(stage) == own.selectedRole->Role.Rid;
    const bool own_partner = OwnRolesHelper::GetTrackActualGF(stage) == own.selectGf->Role.Rid;
    singer->object.SetPosition(Vec2{kAside / kSize, 0} - kSinger);
    partner->object.SetPosition(Vec2{-kAside / kSize, 0} - kPartner);
    for (RoleDecorContainer* dancer : {singer, partner})
      dancer->LoadRoleFinishEvent = [](auto&, auto&, Object loaded) {
        loaded.SetAlpha(0);
        FadeTo(loaded, 1, 0.2);
      };
    singer->LoadRole((own_singer ? own.selectedRole : own.DefaultBfModel())->ConstructPreviewingBF(), AniTypes::BF);
    partner->LoadRole((own_partner ? own.selectGf : own.DefaultGfModel())->Role, AniTypes::Gf);
  }

  void Frame() override {
    auto* sings = singer->GetRoleAnimator<SingerAnimator>();
    auto* plays = partner->GetRoleAnimator<PartnerAnimator>();
    waited += FrameTime();
    if (!sings || !plays || waited < kBeat) return;
    waited = 0;
    ++beat;
    if (won ? beat % (beat < kOften ? 2 : kSeldom) == 0 : beat == 1) {
      sings->Sing(kUp, won);
      plays->Sing(kUp, won);
    } else if (won) {
      sings->PlayIdleIfNeed();
      plays->PlayIdleIfNeed();
    }
  }

  const bool won = Play::Latest->Passed();
  RoleDecorContainer* const partner = Object::Make("partner", object).Add<RoleDecorContainer>();
  RoleDecorContainer* const singer = Object::Make("singer", object).Add<RoleDecorContainer>();
  double waited = 0;
  int beat = 0;
};
const LayoutComponent<Dancers> kDancers("Dancers");

}  // namespace
}  // namespace game
