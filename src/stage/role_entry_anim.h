#pragma once
// Lets an effect move a character that knows nothing of it. The effect's animator table moves this component's object,
// and after each frame's movements the character follows:
//
//   ShowEffect 1.2
//     . y 0:5 0.4:0             // where the character is, how it is turned, how large
//     . color 0:#FFFFFF00 0.3:#FFFFFF   // what its own colours are multiplied by
//     frame scale 0:2 1.2:1     // the same for what holds the character and its vehicle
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

class RoleEntryAnim : public Component {
 public:
  bool flipX = false;

  // A further effect goes on from the present pose. Without masks the effect moves all there is.
  void Init(const BaseEffectConfig& config, AnimatorControllerPtr effect, Object target, Object frame,
            RoleDecorContainer& container, bool masks, bool is_base);
  void Play(const char* trigger = "ShowEffect");
  bool Ended() const { return !animator_.Controller() || animator_.Time() >= 1; }
  void ResetAll();  // the character is as it was, but for what a base effect left alone
  void DealTransfer();

 private:
  struct Painted {
    Ref<Graphic> graphic;
    Color* color;  // of it
    Color own;
  };
  void Late() override { DealTransfer(); }
  void Record();

  const Object frame_ = Object::Make("frame", object), layer_ = Object::Make("layer", object);
  const Image tint_{object};  // too small to be seen
  const Animator animator_{object};

  BaseEffectConfig config_;
  bool is_base_ = false;
  Object target_, targetFrame_;
  Ref<RoleDecorContainer> container_;
  Vec2 position_, scale_{1, 1};
  float angle_ = 0;
  std::vector<Painted> painted_;
};

}  // namespace game
