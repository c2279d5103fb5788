#pragma once
// The pieces of a character: itself, and what stands around it. Each loads its own content and puts it in place.

#include "models/role.h"
#include "platform/sound/sound.h"
#include "platform/tree/template.h"
#include "platform/tree/view.h"
#include "stage/role_moves.h"

namespace game {

class RoleDecorContainer;

class RoleDecorBasePart : public Component {
 public:
  explicit RoleDecorBasePart(RoleDecorContainer& container) : container_(container) {}

  bool IgnoreCancel = false;  // a new load lets the one before finish its download
  Object ContentGameObject;   // none while it is empty or loading
  const Object contentContainer = Object::Make("content", object);  // nothing else lies in it

  void CancelLoad();
  virtual void ClearContent();
  virtual Object ReplaceContentFromPrefab(const TemplatePtr& prefab);  // at once; the new content

  bool IsContentValid() const { return bool(ContentGameObject); }
  Object FindAnimationPivotTransform() const { return MovingPart(ContentGameObject); }
  Animator ContentAnimator() const;
  int ContentSpriteOrder() const;  // its layer, before the container's own is added
  void PlayIdleAnim() const {
    if (const auto animator = ContentAnimator()) animator.Trigger("Idle");
  }

  Rect GetSpriteBounds() const;  // in the world; empty without content

  // The component that turns notes into movements. The first who asks decides its kind.
  template <class T>
  T* GetRoleAnimator() {
    const Object pivot = FindAnimationPivotTransform();
    if (pivot && !roleAnimator_) roleAnimator_ = pivot.Add<T>();
    return dynamic_cast<T*>(roleAnimator_.Get());
  }
  template <class T>
  T* GetRoleInterface() const {
    return dynamic_cast<T*>(roleAnimator_.Get());
  }

 protected:
  // Replaces the content by what LoadContent brings. Without something to load the place stays empty.
  Task<> Load(bool something);
  bool Holds() const { return holds_; }  // what was asked for last is shown or on its way
  virtual Task<TemplatePtr> LoadContent(std::stop_token stop) = 0;
  virtual void OnLoadFinish() = 0;
  virtual void Place() {}           // what was loaded
  virtual Vec2 Middle() const = 0;  // of what will stand there
  void Destroyed() override { CancelLoad(); }

  RoleDecorContainer& container_;  // the part lies below its object

 private:
  void ShowIndicator(bool show);
  Object indicator_;  // made for the first load
  std::stop_source loading_{std::nostopstate};
  int latest_ = 0;
  bool holds_ = false;
  Ref<Component> roleAnimator_;
};

// The character itself. A dead one sings its last sound again and again.
class RoleDecorRolePart : public RoleDecorBasePart {
 public:
  using RoleDecorBasePart::RoleDecorBasePart;
  void LoadRole(std::optional<RoleModel> role, AniTypes type);
  void StopDeathAnimIfNeed();

  RoleMoves* const moves = Object::Make("moves", object.Parent()).Add<RoleMoves>(container_);  // by effects

 private:
  Task<TemplatePtr> LoadContent(std::stop_token stop) override;
  void OnLoadFinish() override;
  Task<> PlayDeathSound();
  Vec2 Middle() const override;
  void Shown() override {
    if (type_ == AniTypes::Death && IsContentValid()) deathStart_ = PlayDeathSound();
  }
  void Hidden() override { StopDeathAnimIfNeed(); }

  std::optional<RoleModel> role_;
  AniTypes type_ = AniTypes::BF;
  AudioSource deathAudio_;
  Task<> deathStart_;
};

// What stands at one place around the character: a decoration, or a GF.
class RoleDecorDecorPart : public RoleDecorBasePart {
 public:
  RoleDecorDecorPart(RoleDecorContainer& container, DecorLocation location)
      : RoleDecorBasePart(container), decorLocation(location) {}

  const DecorLocation decorLocation;
  std::optional<RoleDecorModel> CurrentDecor;

  void LoadDecor(std::optional<RoleDecorModel> decor, Vec2 role_anchor);
  void ClearDecor();
  Object ReplaceContentFromPrefab(const TemplatePtr& prefab) override;
  void UpdateLocalPosition(Vec2 role_anchor);  // around the character, for the present decoration
  void PlayIdleIfNeed();

 private:
  Task<TemplatePtr> LoadContent(std::stop_token stop) override;
  void OnLoadFinish() override;
  void Place() override { UpdateLocalPosition(roleAnchor_); }
  Vec2 Middle() const override;
  Vec2 PlaceFor(Vec2 role_anchor) const;
  Vec2 roleAnchor_;
};

}  // namespace game
