#pragma once
// The button that leads back to the top of a list, for as long as the list has left it. A touch stops the way.
//
//   songList.Add<WayToTop>(scrollToUpButton);

#include <cmath>

#include "platform/draw/screen.h"
#include "platform/run/time.h"
#include "platform/ui/scroll.h"

namespace game {

class WayToTop : public platform::Component {
 public:
  explicit WayToTop(platform::Button button) : button_(button) {
    button_.OnClick([this] { moving_ = true; });
    button_.SetActive(false);
  }

 private:
  void Frame() override {
    platform::ScrollPart& list = *object.Get<platform::ScrollPart>();
    const float offset = list.Offset();
    button_.SetActive(offset > 1);
    if (platform::AnyPressed() || offset <= 1) moving_ = false;
    if (moving_) list.SetOffset(offset * std::pow(0.9f, float(platform::UnscaledFrameTime()) * 60));
  }

  platform::Button button_;
  bool moving_ = false;
};

}  // namespace game
