#pragma once

#include <functional>
#include <string>

#include "platform/tree/object.h"

namespace game {

// Covers the screen as long as the server is awaited, and soon says why. After ten seconds it offers a way out, if there
// is one.
[[nodiscard]] platform::Scope ShowWaiting(const std::string& text, std::function<void()> leave);

// While the room's line is away, the player reads so on this screen, and may go home.
void TellOfBreaks(platform::Component& screen, class Room& room);

}  // namespace game
