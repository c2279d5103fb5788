#pragma once

#include "platform/tree/view.h"

namespace game {

// The loading mask shows until the last of all scopes is closed. It steps back while the player is asked something:
// what holds it may wait for his answer.
[[nodiscard]] Scope LoadingDialogDisplayScope();
[[nodiscard]] Scope HoldBackLoadingMask();

}  // namespace game
