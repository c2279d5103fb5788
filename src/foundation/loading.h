#pragma once
// What turns while the player waits. In a layout:  object spinner size=128 +LoadingIndicator

#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {

class LoadingIndicator : public Component {
 public:
  bool autoPlay = true;
  void Play() { turning_.Play(); }
  void Pause() { turning_.Pause(); }
  void ShowWithPlay() { object.SetActive(true), Play(); }
  void HideWithPause() { object.SetActive(false), Pause(); }
  [[nodiscard]] Scope GetScope() {  // shown and turning until it ends
    ShowWithPlay();
    return Scope([self = Ref<LoadingIndicator>(this)] {
      if (self) self->HideWithPause();
    });
  }

 private:
  void Created() override { turning_ = RotateTo(object, -360, 1, Ease::Linear).Repeat().Unscaled(), turning_.Pause(); }
  Task<> Start() override {
    if (autoPlay) Play();
    return {};
  }
  Tween turning_;
};

}  // namespace game
