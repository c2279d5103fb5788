#pragma once
// How characters dance: each judged note and each beat becomes a trigger of the character's animator. One of these sits
// on the part of a character that moves. Who owns them decides when they are called.

#include "platform/tree/animator.h"
#include "playroom/core/note.h"

namespace game {

// What a character idles to.
struct IdleBeat {
  // s: in a fast song, singers skip beats rather than nod so soon again. In a battle they are livelier.
  static constexpr double kCalm = 0.5 / 0.6, kLively = 0.5 / 0.99;
  void Set(double bpm, double least = 0);  // 0: never
  bool Reached(double passed);

 private:
  double period_ = 0, timer_ = 0;
};

void IdleOnBeat(const platform::Animator& animator);  // of a thing that wants to; most loop by themselves

// A character that sings. Mirrored, it swaps its left and right.
class SingerAnimator : public platform::Component {
 public:
  void PlayIdleIfNeed();  // once the present movement is over
  void Sing(int key, bool success);
  void SetHorizontalKeyRevers(bool revers) { revers_ = revers; }

 private:
  void Shown() override { startIdle_ = false; }

  platform::Animator animator_{object.Get<platform::AnimatorPart>() ? object : platform::Object()};
  bool revers_ = false, startIdle_ = false;
};

// The partner. One without "Idle" sways from side to side.
class PartnerAnimator : public platform::Component {
 public:
  bool useMove = false;  // it ends its movement before it idles on
  void PlayIdleIfNeed();
  void Sing(int key, bool success);
  void Answer(const Note& note);  // sings those that call for a partner

 private:
  platform::Animator animator_{object.Get<platform::AnimatorPart>() ? object : platform::Object()};
  const bool hasIdle_ = animator_.Has("Idle"), hasLeft_ = animator_.Has("IdleLeft"),
             hasRight_ = animator_.Has("IdleRight");
  bool isLeft_ = true;
};

// An extra character of a stage.
class OtherAnimator : public platform::Component {
 public:
  void PlayIdleIfNeed();
  void SetAnimatorInfo(const Note& note);

 private:
  platform::Animator animator_{object.Get<platform::AnimatorPart>() ? object : platform::Object()};
};

}  // namespace game
