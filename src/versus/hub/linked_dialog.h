#pragma once
// A dialog that a link opens on the tab Versus, local://battle?open_dialog=NAME. Its feature says so in its own file.

#include "foundation/notifications.h"
#include "platform/run/registry.h"

namespace game {

struct LinkedDialog : platform::Registered<LinkedDialog> {
  std::function<void(const BusEvent& jump)> open;  // with the link's other words
};

}  // namespace game
