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

void PartnerAnimator::Answer(const Note& note) {
  using enum BeatmapAmbientModel::RoleAnimationType;
  const auto type = note.RoleAnimationType;
  if (type == NoAction) return;
  useMove = type == Middle || type == LeftMiddle || type == RightMiddle || type == All;
  if (useMove) Sing(note.action->keyValue, !note.head.IsMiss());
}

void OtherAnimator::PlayIdleIfNeed() {
  if (animator_.Time() >= 1) animator_.Trigger("Idle");
}

void OtherAnimator::SetAnimatorInfo(const Note& note) {
  if (!note.head.IsNone() || !note.result.IsNone()) Dance(animator_, note.action->keyValue, !note.head.IsMiss());
}

}  // namespace game
