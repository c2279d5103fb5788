#pragma once

#include <memory>

#include "models/stage.h"
#include "platform/task.h"

namespace game {

// Shows an advertisement; when the player has seen it to its end, the server opens the song or the story for it:
//
//   if (co_await UnlockByAd(song)) Play(song);
//
// True once the server has confirmed it; the catalogues then know it, too. Otherwise the player is told.
platform::Task<bool> UnlockByAd(StageModel stage);
platform::Task<bool> UnlockByAd(std::shared_ptr<StoryModel> story);

}  // namespace game
