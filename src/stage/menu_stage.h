#pragma once
// Characters behind a menu, who nod in time with its music: a rival on the left, the player's singer on the right, the
// partner behind them. In a layout:  object stage +MenuStage
// It is as large as its parent allows.

#include "foundation/sounds.h"
#include "stage/role_decor_container.h"

namespace game {

class MenuStage : public Component {
 public:
  struct Cast {
    TemplatePtr background, rival;
    TemplatePtr singer, partner;  // none: the player's own
  };
  void Show(const Cast& cast);
  void Follow(AudioSource SoundManager::* music, float bpm) { music_ = music, bpm_ = bpm; }

 private:
  void Created() override;
  void Frame() override;
  void Nod();

  const Object place_ = Object::Make("place", object);  // of the background
  RoleDecorContainer* const partner_ = Object::Make("partner", object).Add<RoleDecorContainer>();
  const Object rivalPlace_ = Object::Make("rival", object);
  RoleDecorContainer* const singer_ = Object::Make("singer", object).Add<RoleDecorContainer>();
  Cast cast_;
  Ref<SingerAnimator> rival_;
  AudioSource SoundManager::* music_ = &SoundManager::audioBGM;
  float bpm_ = 120;
  int beat_ = 0;
};

}  // namespace game
