#pragma once

#include "platform/run/task.h"

namespace game {

// The player's emoticons, pinned or hidden as he likes, and the shop for more. Until he closes it.
platform::Task<> ShowEmoticonEditor();

}  // namespace game
