#include "stage/role_animators.h"

#include "songs/play_room_center.h"

namespace game {
using namespace platform;

namespace {

constexpr const char* kSuccess[] = {"leftSuccess", "downSuccess", "upSuccess", "rightSuccess"};
constexpr const char* kFail[] = {"leftFail", "downFail", "upFail", "rightFail"};

void Dance(const Animator& animator, int lane, bool success) {
  if (lane >= 0 && lane < kLaneCount) animator.Trigger((success ? kSuccess : kFail)[lane]);
}

HitType PlayedSide() {
  switch (PlayRoomCenter::Instance().GameType) {
    case PlayType::Bf:
      return HitType::BF;
    case PlayType::Boss:
      return HitType::BOSS;
    default:
      return HitType::ALL;
  }
}
HitType Other(HitType side) {
  return side == HitType::BF ? HitType::BOSS : side == HitType::BOSS ? HitType::BF : HitType::ALL;
}

}  // namespace

// --- who sings ---

void IRoleAnimator::Play(int lane, bool success) {
  Dance(animator_, revers_ && (lane == 0 || lane == kLaneCount - 1) ? kLaneCount - 1 - lane : lane, success);
}

void IRoleAnimator::SetAnimatorByInfo(const Note& note) { Play(note.action->keyValue, !note.head.IsMiss()); }
void IRoleAnimator::PlayAnimByKey(GameDetailKeyType key, bool success) { Play(int(key), success); }

void IRoleAnimator::PlayNotesOf(HitType side, const Note& note, bool without_sides) {
  if (PlayedSide() == HitType::ALL ? without_sides : note.action->GetHitType() == side) SetAnimatorByInfo(note);
}

void IRoleAnimator::PlayIdleIfNeed() {
  if (!animator_ || animator_.Time() < 1 || (startIdle_ && animator_.Loops())) return;
  animator_.Trigger("Idle");
  startIdle_ = true;
}

void IRoleAnimator::SetScale() {
  normalScale_ = object.Scale();
  normalAngle_ = object.WorldAngle();
}

void IRoleAnimator::SwitchSpriteRender(bool mirror) {
  if (!animator_) return;
  object.SetScale(normalScale_ * Vec2{mirror ? -1.f : 1.f, 1});
  object.SetWorldAngle(mirror ? -normalAngle_ : normalAngle_);
}

bool IRoleAnimator::CheckChanged() const { return animator_ && (object.Scale() - normalScale_).Length() >= 1e-5f; }

void LeadAnimator::SetAnimatorFightInfo(const Note& note) { PlayNotesOf(PlayedSide(), note, false); }
void LeadAnimator::SetAnimatorFightInfoAsRival(const Note& note) { PlayNotesOf(Other(PlayedSide()), note, false); }
void BossAnimator::SetAnimatorFightInfo(const Note& note) { PlayNotesOf(Other(PlayedSide()), note, false); }
void BossAnimator::SetAnimatorFightInfoAsSelf(const Note& note) { PlayNotesOf(PlayedSide(), note, false); }

void LeadAnimator::PlayAniByIndex(int index) {
  if (index == kLaneCount) Play(1, false);
  else Play(index, true);
}

// --- who stands by ---

void PartnerAnimator::PlayIdleIfNeed() {
  if ((useMove || hasIdle_) && animator_.Time() < 1) return;
  if (hasIdle_) return animator_.Trigger("Idle");
  if (isLeft_ && hasLeft_) animator_.Trigger("IdleLeft");
  else if (hasRight_) animator_.Trigger("IdleRight");
  else return;
  isLeft_ = !isLeft_;
}

void PartnerAnimator::SetAnimatorInfo(const Note& note) {
  Dance(animator_, note.action->keyValue, !note.head.IsMiss());
}

void OtherAnimator::PlayIdleIfNeed() {
  if (animator_.Time() >= 1) animator_.Trigger("Idle");
}

void OtherAnimator::SetAnimatorInfo(const Note& note) {
  if (!note.head.IsNone() || !note.result.IsNone()) Dance(animator_, note.action->keyValue, !note.head.IsMiss());
}

}  // namespace game
