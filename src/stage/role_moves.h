#pragma once
// Lets an effect move a character that knows nothing of it. The effect's animator table moves this component's object,
// and after each frame's movements the character follows:
//
//   ShowEffect 1.2
//     . y 0:5 0.4:0             // where the character is, how it is turned, how large
//     . color 0:#FFFFFF00 0.3:#FFFFFF   // what its own colours are multiplied by
//     flash color 0:#FFFFFF 0.2:#000000   // and what is added to them
//     frame scale 0:2 1.2:1     // the same as "." for what holds the character and its vehicle
//     layer x 0:20 1.2:0        // how far it comes to the front

#include "platform/data/json.h"
#include "platform/tree/animator.h"

namespace game {
class RoleDecorContainer;

// Comes with an effect. What an effect leaves alone belongs to others for that time.
struct BaseEffectConfig {
  enum TransformType { None = 0, Position = 1, Rotation = 2, Scale = 4, All = 7 };
  bool disableSpriteRendererColorTransfer = false, disableSpriteRendererTransformTransfer = false,
       disableContainerTransformTransfer = false;
  int disabledSpriteRendererTransformTransferType = None, disabledContainerTransformTransferType = None;
  bool applyInverseTransformOfContainer = false;  // the character moves within the moving frame
  void Json(JsonFields& f);
};

class RoleMoves : public Component {
 public:
  explicit RoleMoves(RoleDecorContainer& container) : container_(container) { object.SetActive(false); }

  // In place of whatever moved it before; meanwhile it takes off what it wears. The number,
  // never 0, is for the other two.
  int Begin(const BaseEffectConfig& untouched, AnimatorControllerPtr moves, const char* trigger = "ShowEffect");
  void End(int number);          // the character is as it was, but for what the effect left alone
  bool Ended(int number) const;  // played through, or replaced

 private:
  void Late() override { Follow(); }
  void Follow();
  void Reset();

  const Object frame_ = Object::Make("frame", object), layer_ = Object::Make("layer", object);
  const Image tint_{object}, flash_{Object::Make("flash", object)};  // too small to be seen
  const Animator animator_{object};

  RoleDecorContainer& container_;  // this lies below its object
  BaseEffectConfig untouched_;
  int number_ = 0;
  Scope bare_;
  Object target_;  // of the character, with its own pose
  Vec2 position_, scale_{1, 1};
  float angle_ = 0;
};

}  // namespace game
