/*
 * Carries the movement of an effect's animator, which plays on this component's own objects, over
 * to a character. Init remembers the character's resting pose and colours, Play starts the table,
 * and DealTransfer then writes the resting values combined with the animated ones each frame, so
 * nothing adds up over time. ResetAll uses the same transfer with neutral values to put the
 * character back. The masks in the config decide what is left untouched.
 */
#include "stage/role_entry_anim.h"

#include <numbers>

#include "platform/draw/path.h"
#include "stage/role_decor_container.h"

namespace game {

void BaseEffectConfig::Json(JsonFields& f) {
  f("disableSpriteRendererColorTransfer", disableSpriteRendererColorTransfer);
  f("disableSpriteRendererTransformTransfer", disableSpriteRendererTransformTransfer);
  f("disableContainerTransformTransfer", disableContainerTransformTransfer);
  f("disabledSpriteRendererTransformTransferType", disabledSpriteRendererTransformTransferType);
  f("disabledContainerTransformTransferType", disabledContainerTransformTransferType);
  f("applyInverseTransformOfContainer", applyInverseTransformOfContainer);
}

void RoleEntryAnim::Init(const BaseEffectConfig& config, AnimatorControllerPtr effect, Object target, Object frame,
                         RoleDecorContainer& container, bool masks, bool is_base) {
  // Must come before config_ and is_base_ are replaced: how the old target is put back depends on
  // the masks it was moved with.
  if (is_base) ResetAll();
  config_ = masks ? config : BaseEffectConfig();
  is_base_ = is_base;
  animator_.SetController(nullptr);  // keeps the pose
  object.SetActive(false);
  animator_.SetController(std::move(effect));
  targetFrame_ = frame;
  container_ = &container;
  if (!target) return;
  const bool other = target != target_;
  target_ = target;
  // A further effect on the same target keeps the first record. The target may stand where the
  // last effect moved it, and recording that would make the moved pose its resting one.
  if (is_base || other) Record();
}

void RoleEntryAnim::Record() {
  position_ = target_.Position();
  angle_ = target_.Angle();
  scale_ = target_.Scale();
  painted_.clear();
  for (Graphic* graphic : target_.AllBelow<Graphic>()) {
    // Keeps the address of each colour beside its value, so edge and lower colours are written
    // back like the main one. The Ref lets DealTransfer skip a graphic that is gone.
    const auto add = [&](Color& color) { painted_.push_back({graphic, &color, color}); };
    add(graphic->color);
    if (auto* path = dynamic_cast<PathPart*>(graphic)) {
      add(path->edge);
      if (path->lower) add(*path->lower);
    } else if (auto* image = dynamic_cast<ImagePart*>(graphic); image && image->lower) {
      add(*image->lower);
    }
  }
}

void RoleEntryAnim::Play(const char* trigger) {
  if (!animator_.Controller()) return;
  object.SetActive(true);
  animator_.Trigger(trigger);
}

void RoleEntryAnim::ResetAll() {
  animator_.SetController(nullptr);
  for (const Object moved : {object, frame_, layer_}) {
    moved.SetPosition({});
    moved.SetAngle(0);
    moved.SetScale(1);
  }
  tint_.SetColor({});
  if (!is_base_) config_ = {};  // a further effect knows nothing of what those before it moved
  // The objects are neutral now, so this writes the recorded pose back; it needs painted_ and the
  // targets, which are cleared only afterwards.
  DealTransfer();
  painted_.clear();
  target_ = targetFrame_ = {};
  container_ = nullptr;
}

void RoleEntryAnim::DealTransfer() {
  using enum BaseEffectConfig::TransformType;
  const BaseEffectConfig& off = config_;
  if (!off.disableSpriteRendererColorTransfer)
    for (const Painted& part : painted_)
      if (part.graphic) *part.color = part.own * tint_.GetColor();

  if (!off.disableContainerTransformTransfer) {
    const int type = All & ~off.disabledContainerTransformTransferType;
    if (type & Position) targetFrame_.SetPosition(frame_.Position());
    if (type & Rotation) targetFrame_.SetAngle(frame_.Angle());
    if (type & Scale) targetFrame_.SetScale(frame_.Scale());
  }

  if (!off.disableSpriteRendererTransformTransfer && target_) {
    const int type = All & ~off.disabledSpriteRendererTransformTransferType;
    // Mirrors the path sideways only: with flipX an x of 2 becomes -2, while y stays.
    const Vec2 position = object.Position() * Vec2{flipX ? -1.f : 1, 1};
    if (!off.applyInverseTransformOfContainer) {
      if (type & Position) target_.SetPosition(position_ + position);
      if (type & Rotation) target_.SetAngle(angle_ + object.Angle());
      if (type & Scale) target_.SetScale(scale_ * object.Scale());
    } else {
      const Transform frame = targetFrame_.ToParent();
      const Transform moved = Transform::From(type & Position ? position : Vec2(), type & Rotation ? object.Angle() : 0,
                                              type & Scale ? object.Scale() : Vec2{1, 1});
      // While moved is neutral, the frame and its inverse cancel out and the recorded pose
      // remains.
      const Transform at =
          Transform::From(position_, 0, {1, 1}) * frame.Inverse() * moved * frame * Transform::From({}, angle_, scale_);
      const float width = std::hypot(at.a, at.b);
      target_.SetPosition({at.tx, at.ty});
      target_.SetAngle(std::atan2(at.b, at.a) * 180 / std::numbers::pi_v<float>);
      target_.SetScale({width, width > 0 ? (at.a * at.d - at.b * at.c) / width : 0});
    }
  }
  if (container_) container_->UpdateSpriteGroupOrderByOffset(int(layer_.Position().x));
}

}  // namespace game
