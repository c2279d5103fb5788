#pragma once
// A character with all that it wears, on a stage or in a menu:
//
//   auto* container = Object::Make("bf", parent).Add<RoleDecorContainer>();
//   container->LoadRoleWithDecor(role);
//
// Templates stand where they belong on the stage, a singer's feet at kFeet; a menu moves and scales the container's own
// object.

#include <map>

#include "models/emoticon.h"
#include "models/rank.h"
#include "stage/role_animators.h"
#include "stage/role_parts.h"

namespace game {

class RoleDecorContainer : public Component {
 public:
  using DecorDict = std::map<DecorLocation, RoleDecorModel>;
  static constexpr Vec2 kFeet{1.6f, 0.6f};
  RoleDecorContainer();

  // --- what it shows ---

  // Loads in the background. A decoration whose place the role doesn't have is left out.
  void LoadRoleWithDecor(std::optional<RoleModel> role, const DecorDict& decors, AniTypes type = AniTypes::BF,
                         bool ignore_cancel = false);
  void LoadRoleWithDecor(std::optional<RoleModel> role);  // with what stands around it by the role's own record
  void LoadRole(std::optional<RoleModel> role, AniTypes type) { rolePart_->LoadRole(std::move(role), type); }
  // At once, from templates that the caller has.
  Object UpdateRoleFromPrefab(const TemplatePtr& prefab, bool clean_decor);
  void UpdateDecorFromPrefabWithAnchors(DecorLocation location, const TemplatePtr& prefab,
                                        const std::optional<RoleLocationDecorInfo>& info);
  void ClearDecors();

  std::function<void(RoleDecorContainer&, const RoleModel&, Object)> LoadRoleFinishEvent;
  std::function<void(RoleDecorContainer&, DecorLocation, const RoleDecorModel&, Object)> LoadDecorFinishEvent;

  RoleDecorRolePart* GetRolePart() const { return rolePart_; }
  RoleDecorDecorPart* GetDecorPart(DecorLocation location) const;  // null for a place that no character has

  // --- how it moves ---

  Animator GetRoleAnimator() const { return rolePart_->ContentAnimator(); }
  template <class T>
  T* GetRoleAnimator() {
    return rolePart_->GetRoleAnimator<T>();
  }  // SingerAnimator or PartnerAnimator
  SingerAnimator* Singer() const {
    return rolePart_->GetRoleInterface<SingerAnimator>();
  }  // none until one was asked for
  void SetDecorAnimEnabled(bool enabled);
  [[nodiscard]] Scope TakeOffDecors();  // until the scope closes
  void PlayDecorsIdleIfNeed();

  // --- where it is ---

  float tallest = 0;  // above its feet, with what it wears, in its own units: who is taller shrinks; 0: nobody
  static constexpr float kCeiling = 4.1f, kTallest = 3.5f;  // where songs are played: above it are the scores
  void ResizeIfNeed();
  float Height() const;                    // likewise
  bool Bare() const { return bare_ > 0; }  // who wears nothing for now
  void ResetContentTransform();
  Vec2 GetVSInfoPosition(bool top) const;  // above or below the character, in the world
  bool HaveValidTopDecor() const;
  Vec2 GetTopDecorPosition() const;

  // --- which way it looks ---

  void SetRoleMirror(bool mirror);
  void SetDecorMirror(bool mirror);  // also of what it rides

  // --- what lies above it: its layer is that of the character's template, and of its place on the stage ---

  int order = 0;  // of its place: of several singers, who stands in front
  void UpdateOrder(int forward = 0);

  // --- the skateboard of its season, and what it wears while it flies ---

  void RefreshSkateboard(Ranks rank, bool is_god);  // of its player; gods have none
  void SetSpeedUpActive(bool active) const;
  void SetFlying(bool flying);
  void SetFlying() { SetFlying(activeAccessory_); }
  void SetAccessoryActiveIfNeed(bool active) { SetFlying(active); }

  // --- its emoticon ---

  // Who owns the emoticons fills the bubble.
  static inline std::function<void(Object bubble, const EmoticonInfoModel&, bool auto_hide)> LoadEmoticon =
      [](auto...) {};
  void Say(const EmoticonInfoModel& emoticon, float aside = 0);  // above its head, for a while; on a play's stage
  void Hush() const { bubble_.DestroyChildren(); }
  Vec2 Head() const;  // likewise, in the world: above what it wears

 private:
  void CheckSkateboard(const std::string& tag);

  const Object contentContainer_ = Object::Make("content", object);
  const Object vehicle_ = Object::Make("vehicle", contentContainer_);
  const Object decorsContainer_ = Object::Make("decors", contentContainer_);
  RoleDecorRolePart* const rolePart_ = Object::Make("role", contentContainer_).Add<RoleDecorRolePart>(*this);
  std::map<DecorLocation, RoleDecorDecorPart*> decorParts_;
  const Object bubble_ = Object::Make("bubble", object);

  std::optional<RoleModel> currentRole_;
  bool activeAccessory_ = false;
  int bare_ = 0;  // who has taken its decorations off
};

}  // namespace game
