#pragma once

#include "platform/run/task.h"

namespace game {

platform::Task<> IntroduceSeason();  // its pages, one after another; ends when the player has seen or skipped them

}  // namespace game
