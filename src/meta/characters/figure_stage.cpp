/*
 * Shows one character on a piece of stage and keeps it moving. Show places the figure and loads
 * the role with its decorations, or goes through ShowFallen for a revive, which has its own prefab
 * and sound. Frame then drives the idle moves and the singer's regular dance, and React answers
 * with a dance and a call.
 */
#include "meta/characters/figure_stage.h"

#include "foundation/sounds.h"
#include "net/exception_helper.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"

namespace game {
namespace {

constexpr double kIdle = 0.5, kDance = 4.78;  // seconds
constexpr int kMoves = 4;
constexpr float kSize = 158;                             // of a unit of the stage
constexpr float kTallest = 4.2f;                         // of them: what floats above a hat stays on the screen
constexpr Vec2 kSinger{1.6f, 0.6f}, kPartner{0, 1.25f};  // where their templates stand

void Appear(Object loaded) {
  loaded.SetAlpha(0);
  FadeTo(loaded, 1, 0.2);
}

}  // namespace

void FigureStage::Created() {
  object.SetScale(kSize);
  const Object ground = Template::Find("BG_4")->Make(object);
  // The ground goes down by the same height as the singer, so he stands on it as his template
  // does.
  ground.SetPosition({0, -kSinger.y});
  ground.SetIndex(0);
  figure->tallest = kTallest;
  figure->LoadRoleFinishEvent = [](auto&, auto&, Object loaded) { Appear(loaded); };
  figure->LoadDecorFinishEvent = [](auto&, auto, auto&, Object loaded) { Appear(loaded); };
}

void FigureStage::Show(std::optional<RoleModel> role, AniTypes type, const RoleModel::Decorations& decors) {
  // A revive still loading must end first, or it would put its figure over the new one later.
  loading_.Cancel();
  role_ = std::move(role);
  type_ = type;
  dance_ = 0;
  // Moving by the negated template position brings the character to the middle: the singer goes to
  // -1.6, -0.6.
  figure->object.SetPosition((type == AniTypes::Gf ? kPartner : kSinger) * -1);
  if (type == AniTypes::Death) loading_ = ShowFallen();
  else figure->LoadRoleWithDecor(role_, decors, type);
}

// Its last sound comes once here; in a play it comes again and again.
Task<> FigureStage::ShowFallen() {
  // Clears the former figure at once, so it is not seen while the prefab loads.
  figure->UpdateRoleFromPrefab(nullptr, true);
  const auto look = co_await ExceptionHelper::ManualRetry(
      [role = role_] { return OwnRolesManager::Instance().LoadPrefabAsync(role, AniTypes::Death); });
  if (!look) co_return;
  Appear(figure->UpdateRoleFromPrefab(look->prefab, true));
  last_sound_ = look->deathSound;
  SEPlayer::Instance().PlaySpecifiedClip(last_sound_);
}

void FigureStage::React() {
  // Until a figure is loaded, there is nothing to answer with.
  if (!figure->GetRolePart()->IsContentValid()) return;
  if (type_ == AniTypes::Death) {
    SEPlayer::Instance().StopPlay();
    return Show(role_, type_);
  }
  Dance();
  Call();
}

void FigureStage::Dance() {
  dance_ = 0;
  // Goes through moves 0 to 3 and starts over. The count goes on when another role is shown.
  if (auto* singer = figure->GetRoleAnimator<SingerAnimator>()) singer->Sing(move_++ % kMoves, true);
}

void FigureStage::Call() const {
  if (!role_) return;
  // The default singer's call is filed under a name of its own, the others' under their Rid.
  const bool first = role_->Rid == OwnRolesManager::DEFAULT_BF_RID;
  SEPlayer::Instance().PlayOneShot("Call_" + (first ? "lantern_runner" : role_->Rid), "", 1, true);
}

void FigureStage::Frame() {
  dance_ += FrameTime();
  idle_ += FrameTime();
  if (idle_ >= kIdle) {
    // Subtracting keeps the rest: at 0.52 seconds 0.02 stay, so the beat does not drift with the
    // frame rate.
    idle_ -= kIdle;
    auto* singer = type_ == AniTypes::BF ? figure->GetRoleAnimator<SingerAnimator>() : nullptr;
    auto* partner = type_ == AniTypes::Gf ? figure->GetRoleAnimator<PartnerAnimator>() : nullptr;
    if (singer) singer->PlayIdleIfNeed();
    if (partner) partner->PlayIdleIfNeed();
    figure->PlayDecorsIdleIfNeed();
  }
  // Dance sets the time back to 0, as Show and React do, so the next one comes a full 4.78 seconds
  // after the last.
  if (type_ == AniTypes::BF && dance_ >= kDance) Dance();
}

}  // namespace game
