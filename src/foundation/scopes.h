#pragma once
// States of the interface that last as long as a scope, on every way out:
//
//   const Scope mask = LoadingDialogDisplayScope();
//   co_await Send(...);

#include "platform/tree/view.h"

namespace game {

// The loading mask shows until the last of all scopes is closed.
[[nodiscard]] Scope LoadingDialogDisplayScope();

// On within the scope and off afterwards; inversed, the other way round.
[[nodiscard]] inline Scope BehaviourAbilityScope(Ref<Component> component, bool inversed = false) {
  if (!component) return Scope();
  component->SetEnabled(!inversed);
  return Scope([=] { if (component) component->SetEnabled(inversed); });
}
[[nodiscard]] inline Scope GameObjectActivationScope(Object object, bool inversed = false) {
  object.SetActive(!inversed);
  return Scope([=] { object.SetActive(inversed); });
}

// A switch that several holders can throw: it returns when the last one lets go.
class BoolCriticalSection : public Owner {
 public:
  explicit BoolCriticalSection(bool rest) : rest_(rest), value_(rest) {}
  [[nodiscard]] Scope AcquireCriticalSection() {
    Enter();
    return Scope([section = Ref(this)] { if (section) section->Exit(); });
  }
  void Enter() { if (level_++ == 0) value_ = !rest_; }
  void Exit() { if (--level_ == 0) value_ = rest_; }
  int Level() const { return level_; }
  Value<bool>& Watch() { return value_; }
  operator bool() const { return value_; }

 private:
  const bool rest_;
  Value<bool> value_;
  int level_ = 0;
};

}  // namespace game
