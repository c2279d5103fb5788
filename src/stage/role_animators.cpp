#include "stage/role_animators.h"

#include <cmath>

namespace game {
using namespace platform;

namespace {

constexpr const char* kSuccess[] = {"leftSuccess", "downSuccess", "upSuccess", "rightSuccess"};
constexpr const char* kFail[] = {"leftFail", "downFail", "upFail", "rightFail"};

void Dance(const Animator& animator, int lane, bool success) {
  if (lane >= 0 && lane < kLaneCount) animator.Trigger((success ? kSuccess : kFail)[lane]);
}

}  // namespace

// --- the beat ---

void IdleBeat::Set(double bpm, double least) {
  period_ = bpm > 0 ? 60 / bpm : 0;
  if (bpm > 120) period_ *= std::max(1.0, std::ceil(least / period_ - 1e-9));
  timer_ = period_;
}

bool IdleBeat::Reached(double passed) {
  timer_ += passed;
  if (period_ <= 0 || timer_ < period_) return false;
  timer_ -= period_;
  return true;
}

void IdleOnBeat(const Animator& animator) {
  if (animator.GetBool("PlayWithBpm") && animator.Time() >= 1) animator.Trigger("Idle");
}

// --- who sings ---

void SingerAnimator::Sing(int key, bool success) {
  Dance(animator_, revers_ && (key == 0 || key == kLaneCount - 1) ? kLaneCount - 1 - key : key, success);
}

void SingerAnimator::PlayIdleIfNeed() {
  if (!animator_ || animator_.Time() < 1 || (startIdle_ && animator_.Loops())) return;
  animator_.Trigger("Idle");
  startIdle_ = true;
}

void SingerAnimator::SetScale() {
  normalScale_ = object.Scale();
  normalAngle_ = object.WorldAngle();
}

void SingerAnimator::SwitchSpriteRender(bool mirror) {
  if (!animator_) return;
  object.SetScale(normalScale_ * Vec2{mirror ? -1.f : 1.f, 1});
  object.SetWorldAngle(mirror ? -normalAngle_ : normalAngle_);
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

void PartnerAnimator::Sing(int key, bool success) { Dance(animator_, key, success); }

void OtherAnimator::PlayIdleIfNeed() {
  if (animator_.Time() >= 1) animator_.Trigger("Idle");
}

void OtherAnimator::SetAnimatorInfo(const Note& note) {
  if (!note.head.IsNone() || !note.result.IsNone()) Dance(animator_, note.action->keyValue, !note.head.IsMiss());
}

}  // namespace game
