#pragma once
// What who has won a phase gets for it. Both are shown on `stage`, which whoever made it takes away, and end when one has
// seen what it is.

#include <string>

#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace game {

// "display_type" of an outcome. The first five lie on the wheel, gods have boxes of their own.
enum class Prize { None, Sponge, Pair, Toy, Growth, Storm, FirstOfGods, LastOfGods = 10, Keepsake = 100 };

constexpr bool OfGods(Prize prize) {
  return (prize >= Prize::FirstOfGods && prize <= Prize::LastOfGods) || prize == Prize::Keepsake;
}

platform::Task<> OpenBox(platform::Object stage, Prize prize, std::string keepsake);  // its id, if it is one
platform::Task<> TurnWheel(platform::Object stage, Prize prize);

}  // namespace game
