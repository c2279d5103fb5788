#pragma once

#include "platform/tree/view.h"

namespace game {

// The loading mask shows until the last of all scopes is closed.
[[nodiscard]] Scope LoadingDialogDisplayScope();

}  // namespace game
