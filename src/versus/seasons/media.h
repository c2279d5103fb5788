#pragma once
// The films, pictures and music that introduce a season: on this device before they show.

#include "models/dynamic_config.h"
#include "platform/run/task.h"

namespace game {

struct SeasonMedia {
  static platform::Task<> Bring(const SeasonGuideModel& guide);               // a running load is joined; throws
  static std::string PathOf(const std::optional<RemoteLocationModel>& file);  // "" while it isn't here
};

}  // namespace game
