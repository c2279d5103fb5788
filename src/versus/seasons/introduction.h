#pragma once

#include "platform/run/task.h"

namespace game {

// The present season's pages, one after another. Both end when the player has seen or skipped them.
platform::Task<> IntroduceSeason();
platform::Task<> IntroduceNewSeason();  // only once in each season; joins one that shows

}  // namespace game
