#pragma once

#include "meta/activity/activity.h"

namespace game {

Activity& SeasonPoints();  // the season's own activity

}  // namespace game
