#pragma once

#include <memory>

#include "models/stage.h"
#include "platform/run/task.h"
#include "telemetry/ad_helper.h"

namespace game {

// Asks the server to open a song or a story for an advertisement that the player has seen to its end:
//
//   if (co_await ADHelper::Watch(ADPlacement::manual) && co_await Unlock(song)) Play(song);
//
// True once the server has confirmed it; the catalogues then know it, too. Otherwise the player is told.
// A song's trace names the screen where it happened; the reason may also be that it is free today.
platform::Task<bool> Unlock(StageModel stage, std::string trace = "unlock_1", std::string reason = "ad");
platform::Task<bool> Unlock(std::shared_ptr<StoryModel> story);

// On the first visit to the main room an advertisement may not have loaded yet; then a quick one will do.
ADPlacement PlacementAtHome();

// Opens a song for an advertisement. When there is none, it opens for who has sung enough others; else he is told how many.
platform::Task<bool> Earn(StageModel stage, ADPlacement placement = ADPlacement::manual,
                          std::string trace = "unlock_1");

// Without a record of its own, what is to be played is locked.
inline bool NeedsAd(const std::optional<RestrictionModel>& lock) { return !lock || lock->Locked(); }

}  // namespace game
