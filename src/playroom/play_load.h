#pragma once

#include <functional>
#include <vector>

#include "models/stage.h"
#include "platform/run/task.h"

namespace game {

// What a play needs besides its chart and music. Other folders add their own loads, as static objects; they keep what
// they loaded in PlayRoomCenter::Asset(). One that throws ends the loading.
//   const PlayLoad kRoles([](StageMetaModel stage) { return LoadRoles(stage); });
struct PlayLoad {
  using Load = std::function<platform::Task<>(StageMetaModel)>;
  explicit PlayLoad(Load load) { All().push_back(std::move(load)); }
  static std::vector<Load>& All() {
    static std::vector<Load> loads;
    return loads;
  }
};

}  // namespace game
