#pragma once
// The player's diamonds, and the way to more:  Open<DiamondBar>(ui("diamonds"));

#include "platform/tree/view.h"

namespace game {

class DiamondBar : public View {
 public:
  // What a dialog still shows isn't counted yet. Once it is taken, some diamonds fly from there to the bar.
  [[nodiscard]] static Scope Hold(int diamonds);
  static Task<> FlyHome(Object from, Scope held);

 private:
  void Created() override;
  void Count(int diamonds);
  void Bump();

  static inline Value<int> held_ = 0;
  Text count = ui("count");
  Button addButton = ui("addButton");
  int shown_ = 0;
};

}  // namespace game
