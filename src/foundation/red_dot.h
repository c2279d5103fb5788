#pragma once
// A red badge with a count. In a layout:  use RedDotComponent right=0 top=0 size=48

#include <string>

#include "platform/tree/view.h"

namespace game {

class RedDotComponent : public View {
 public:
  int Threshold = 99;
  void SetValue(int value) {  // hidden at 0
    object.SetActive(value > 0);
    valueText = value > Threshold ? std::to_string(Threshold) + "+" : std::to_string(value);
  }

 private:
  Text valueText = ui("valueText");
};

}  // namespace game
