#pragma once

#include <functional>
#include <memory>

#include "models/stage.h"
#include "platform/tree/view.h"

namespace game {

// Plays a song from a screen, in the version that the player picks when there are several. What is locked has to be
// unlocked first.
//
//   PlayChosenLevel(*this, song, UnlockSong, [=](const std::string& sid) { Play(*song, sid); });
Task<> PlayChosenLevel(View& screen, std::shared_ptr<StageModel> song,
                       std::function<Task<bool>(StageModel version)> unlock,
                       std::function<void(const std::string& sid)> play);

}  // namespace game
