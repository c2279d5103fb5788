/*
 * Moves a character by an effect's animator that plays on this component's own objects. Begin puts
 * back what the last effect moved, takes the decorations off and starts the table; Follow then
 * writes resting pose and animated values together after each frame, and End restores the
 * character. The number from Begin ties End and Ended to one effect, so a caller whose effect was
 * replaced can't disturb the next one.
 */
#include "stage/role_moves.h"

#include <numbers>

#include "stage/role_decor_container.h"

namespace game {

static constexpr float kHigh = 1;  // units of the stage above the floor: so high nobody throws a shadow

void BaseEffectConfig::Json(JsonFields& f) {
  f("disableSpriteRendererColorTransfer", disableSpriteRendererColorTransfer);
  f("disableSpriteRendererTransformTransfer", disableSpriteRendererTransformTransfer);
  f("disableContainerTransformTransfer", disableContainerTransformTransfer);
  f("disabledSpriteRendererTransformTransferType", disabledSpriteRendererTransformTransferType);
  f("disabledContainerTransformTransferType", disabledContainerTransformTransferType);
  f("applyInverseTransformOfContainer", applyInverseTransformOfContainer);
}

int RoleMoves::Begin(const BaseEffectConfig& untouched, AnimatorControllerPtr moves, const char* trigger) {
  // Runs while untouched_ still holds the masks of the previous effect, since these decide what is
  // put back.
  Reset();
  untouched_ = untouched;
  animator_.SetController(std::move(moves));
  object.SetActive(true);
  bare_ = container_.TakeOffDecors();
  animator_.Trigger(trigger);
  return ++number_;
}

void RoleMoves::End(int number) {
  // After a second Begin the number is 2, and an End(1) that comes late changes nothing.
  if (number != number_) return;
  Reset();
  object.SetActive(false);
  bare_.Close();
}

bool RoleMoves::Ended(int number) const {
  return number != number_ || !animator_.Controller() || animator_.Time() >= 1;
}

void RoleMoves::Reset() {
  animator_.SetController(nullptr);
  for (const Object moved : {object, frame_, layer_}) {
    moved.SetPosition({});
    moved.SetAngle(0);
    moved.SetScale(1);
  }
  tint_.SetColor({});
  flash_.SetColor({0, 0, 0, 0});
  Follow();  // also who has come since the last frame
  // Forgotten so that the next Follow looks the character up again and records its resting pose
  // afresh.
  target_ = {};
}

void RoleMoves::Follow() {
  if (!target_) {  // at the beginning, and when another one of the team has come
    target_ = container_.GetRolePart()->FindAnimationPivotTransform();
    // Nothing is transferred until there is a character; its pose is recorded in the first frame
    // that finds one.
    if (!target_) return;
    position_ = target_.Position();
    angle_ = target_.Angle();
    scale_ = target_.Scale();
  }

  using enum BaseEffectConfig::TransformType;
  const BaseEffectConfig& off = untouched_;
  const Object holder = container_.GetRolePart()->contentContainer;
  if (!off.disableSpriteRendererColorTransfer) holder.SetTint(tint_.GetColor(), flash_.GetColor());

  if (!off.disableContainerTransformTransfer) {
    const int type = All & ~off.disabledContainerTransformTransferType;
    if (type & Position) holder.SetPosition(frame_.Position());
    if (type & Rotation) holder.SetAngle(frame_.Angle());
    if (type & Scale) holder.SetScale(frame_.Scale());
  }

  if (!off.disableSpriteRendererTransformTransfer) {
    const int type = All & ~off.disabledSpriteRendererTransformTransferType;
    if (!off.applyInverseTransformOfContainer) {
      if (type & Position) target_.SetPosition(position_ + object.Position());
      if (type & Rotation) target_.SetAngle(angle_ + object.Angle());
      if (type & Scale) target_.SetScale(scale_ * object.Scale());
    } else {
      // Read after the holder was moved above, so that the inverse belongs to this frame's
      // position and not the last one's.
      const Transform frame = holder.ToParent();
      const Transform moved =
          Transform::From(type & Position ? object.Position() : Vec2(), type & Rotation ? object.Angle() : 0,
                          type & Scale ? object.Scale() : Vec2{1, 1});
      const Transform at =
          Transform::From(position_, 0, {1, 1}) * frame.Inverse() * moved * frame * Transform::From({}, angle_, scale_);
      // Takes the matrix apart again: a = 0 and b = 2 give width 2 and a turn of 90 degrees. The
      // determinant keeps the sign of a mirrored pose in the height, and a width of 0 avoids the
      // division.
      const float width = std::hypot(at.a, at.b);
      target_.SetPosition({at.tx, at.ty});
      target_.SetAngle(std::atan2(at.b, at.a) * 180 / std::numbers::pi_v<float>);
      target_.SetScale({width, width > 0 ? (at.a * at.d - at.b * at.c) / width : 0});
    }
  }
  // The ground fades by the real height over the resting place, whoever moved the character: 0.25
  // above it leaves an alpha of 0.75, and 1 or more leaves 0.
  target_.Find("ground").SetAlpha(std::clamp(1 - (target_.Position().y - position_.y) / kHigh, 0.f, 1.f));
  container_.UpdateOrder(int(layer_.Position().x));
}

}  // namespace game
