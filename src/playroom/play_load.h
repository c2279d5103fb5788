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

// How a play looks. Other folders add their own loads, as static objects; they keep what they loaded in Of(). Without an
// ornament the song is played all the same, any other one that fails ends the load.
//   const PlayLoad kDecors([](StageMetaModel stage, auto assets) { return LoadDecors(stage, assets); }, PlayLoad::Ornament);
struct PlayLoad {
  enum Kind { Needed, Ornament };
  using Load = std::function<platform::Task<>(StageMetaModel, std::shared_ptr<PlayAssets>)>;
  explicit PlayLoad(Load load, Kind kind = Needed) { All().emplace_back(std::move(load), kind); }
  static std::vector<std::pair<Load, Kind>>& All() {
    static std::vector<std::pair<Load, Kind>> loads;
    return loads;
  }
};

}  // namespace game
