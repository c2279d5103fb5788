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

}  // namespace game
