#pragma once
// What players do: the window, the steps of a scripted run and tests all report it in this form.

#include <optional>
#include <string>

#include "platform/draw/geometry.h"

namespace platform {

struct InputEvent {
  enum class Kind {
    Down,
    Move,
    Up,  // a finger
    Text,
    Backspace,
    Enter,
    Back,
    ArrowLeft,
    ArrowRight,
    ArrowUp,
    ArrowDown,
    Key,
  } kind = Kind::Down;
  int finger = 0;
  Vec2 point;  // in pixels from the lower left
  std::string text;
  double time = 0;  // when the device saw it, on the machine's clock
};

// Where on the screen the fingers of the four lanes come down: the keys D, F, J and K are such fingers. Without a point
// a key is only a key.
void SetLanePoint(int lane, std::optional<Vec2> screen_point);
std::optional<Vec2> LanePoint(int lane);
std::string LaneKeyName(int lane);  // as this keyboard writes it; "" on a device that has none

}  // namespace platform
