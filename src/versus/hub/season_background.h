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

  PreloadRequest<> festival_;  // its own picture
  Task<> celebrates_;
};

}  // namespace game
