#pragma once

#include <string>

#include "platform/run/task.h"

namespace game {

// A question with two buttons. True: the first one.
platform::Task<bool> Ask(std::string question, std::string yes, std::string no);

}  // namespace game
