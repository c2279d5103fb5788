#pragma once
// Layouts and colours that stand in for the game's own: a bundle with NAME.txt for each layout that looks different, and
// a style.txt with the colours and numbers that do.

#include <optional>

#include "platform/data/bundle.h"

namespace platform {

void UseTheme(std::optional<Bundle> theme);  // for what is made from now on; none: the game's own again

}  // namespace platform
