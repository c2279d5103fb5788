#pragma once

#include "platform/tree/view.h"

namespace game {

// What lies behind the tab Versus: the season's own picture, which may change with the standing of its sides.
class SeasonBackground : public Component {
 public:
  Task<> Refresh();

 private:
  void Created() override { MakeLayout("VersusBackground", object); }
};

}  // namespace game
