#pragma once
// The player's diamonds, and the way to more:  Open<DiamondBar>(ui("diamonds"));

#include "platform/tree/view.h"

namespace game {

class DiamondBar : public View {
 private:
  void Created() override;
  void Count(int diamonds);

  Text count = ui("count");
  Button addButton = ui("addButton");
  int shown_ = 0;
};

}  // namespace game
