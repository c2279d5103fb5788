#pragma once

#include <functional>

#include "platform/run/task.h"

namespace game {

// Something covers the whole screen; behind it the stage is another one when it is seen again.
enum class Curtain { Dark, Bubbles };
Task<> Change(Curtain curtain, std::function<void()> behind);

}  // namespace game
