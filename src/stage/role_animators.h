#pragma once
// How characters dance: each judged note and each beat becomes a trigger of the character's animator. One of these sits
// on the part of a character that moves. Who owns them decides when they are called.

#include "platform/tree/animator.h"
#include "playroom/core/note.h"

namespace game {

// A character that sings: BF or the rival. Mirrored, it swaps its left and right.
class IRoleAnimator : public platform::Component {
 public:
  void PlayIdleIfNeed();  // once the present movement is over
  void SetAnimatorInfo(const Note& note) { PlayNotesOf(own_, note, true); }
  void SetAnimatorByInfo(const Note& note);  // whosever note it is
  void PlayAnimByKey(GameDetailKeyType key, bool success);
  void SetHorizontalKeyRevers(bool revers) { revers_ = revers; }

  void SetScale();  // what it looks like now is its unmirrored pose
  void SwitchSpriteRender(bool mirror);
  bool CheckChanged() const;  // it does not stand in that pose

 protected:
  explicit IRoleAnimator(HitType own) : own_(own) {}
  void Created() override { SetScale(); }
  void Play(int lane, bool success);
  // Only notes of one side; on a stage without sides, all or none.
  void PlayNotesOf(HitType side, const Note& note, bool without_sides);

  const HitType own_;
  bool startIdle_ = false;

 private:
  platform::Animator animator_{object.Get<platform::AnimatorPart>() ? object : platform::Object()};
  bool revers_ = false;
  platform::Vec2 normalScale_{1, 1};
  float normalAngle_ = 0;
};

class LeadAnimator : public IRoleAnimator {
 public:
  LeadAnimator() : IRoleAnimator(HitType::BF) {}
  void SetAnimatorFightInfo(const Note& note);         // the notes of the side that is played
  void SetAnimatorFightInfoAsRival(const Note& note);  // those of the other one
  void PlayAniByIndex(int index);                      // a character's page shows its moves one after the other

 private:
  void Shown() override { startIdle_ = false; }
};

class BossAnimator : public IRoleAnimator {
 public:
  BossAnimator() : IRoleAnimator(HitType::BOSS) {}
  void SetAnimatorFightInfo(const Note& note);
  void SetAnimatorFightInfoAsSelf(const Note& note);
};

// The partner. One without "Idle" sways from side to side.
class PartnerAnimator : public platform::Component {
 public:
  bool useMove = false;  // it ends its movement before it idles on
  void PlayIdleIfNeed();
  void SetAnimatorInfo(const Note& note);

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
