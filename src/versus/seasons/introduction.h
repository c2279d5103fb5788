#pragma once

#include "platform/tree/object.h"

namespace game {

// The present season's pages, one after another. Both end when the player has seen or skipped them.
Task<> IntroduceSeason();
Task<> IntroduceNewSeason(Object tab);  // only once in each season, to who is at this tab; joins one that shows

}  // namespace game
