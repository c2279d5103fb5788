#pragma once

#include <string>

#include "platform/run/task.h"

namespace game {

// The looks of the lanes, to choose one. The list begins at the task that earns it; may_go: it leads to where that is.
platform::Task<> ShowSkins(std::string task = "", bool may_go = true);

}  // namespace game
