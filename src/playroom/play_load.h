#pragma once
// Loads all that a play needs on the screen, whichever room it is played in.

#include <functional>
#include <vector>

#include "platform/run/task.h"
#include "songs/play.h"

namespace game {

// Brings the chart and the music of a stage, or throws.
platform::Task<std::shared_ptr<PlayAssets>> LoadPlay(StageMetaModel stage, std::function<void(float share)> progress,
                                                     std::stop_token stop = {});

// How a play looks. Other folders add their own loads, as static objects; they keep what they loaded in Of(). One that
// fails is reported, and the song is played without it.
//   const PlayLoad kRoles([](StageMetaModel stage, auto assets) { return LoadRoles(stage, assets); });
struct PlayLoad {
  using Load = std::function<platform::Task<>(StageMetaModel, std::shared_ptr<PlayAssets>)>;
  explicit PlayLoad(Load load) { All().push_back(std::move(load)); }
  static std::vector<Load>& All() {
    static std::vector<Load> loads;
    return loads;
  }
};

}  // namespace game
