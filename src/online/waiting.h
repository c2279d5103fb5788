#pragma once

#include <functional>
#include <string>

#include "platform/run/life.h"

namespace game {

// Covers the screen as long as the server is awaited, and soon says why. After ten seconds it offers a way out, if there
// is one.
[[nodiscard]] platform::Scope ShowWaiting(const std::string& text, std::function<void()> leave);

}  // namespace game
