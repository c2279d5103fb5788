#pragma once

#include "content/remote_resource.h"
#include "platform/tree/view.h"

namespace game {

// What lies behind the tab Versus: the season's own picture, which may change with the standing of its sides, or that of
// a festival.
class SeasonBackground : public Component {
 public:
  SeasonBackground();
  Task<> Refresh();

 private:
  Task<> Celebrate();

  std::array<PreloadRequest<>, 2> festival_;  // its own picture, and the one among those that it changes everywhere
  Task<> celebrates_;
};

}  // namespace game
