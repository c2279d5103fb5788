#pragma once
// The window on a desktop, the whole screen on a phone.

#include <memory>
#include <string>
#include <vector>

#include "platform/draw/draw.h"
#include "platform/ui/input.h"

namespace platform {

struct WindowEvents {
  std::vector<InputEvent> input;
  bool quit = false, paused = false, resumed = false;
  Vec2 wheel, wheel_point;  // turned by so many notches to the right and down, and where
  bool focus_lost = false;  // another window has the keys now; this one may still be seen
};

class Window {
 public:
  explicit Window(const std::string& title, Vec2 size = {});  // no size: as a phone, as large as fits. Throws
  ~Window();

  Vec2 Size() const;  // of the game in it, in pixels; players may change it
  // All that happened, and what happens until then on the machine's clock: events are stamped as they arrive, so that
  // the wait for the next frame doesn't blur them.
  WindowEvents Wait(double until = 0);
  void Present(const DrawList& list, Color background);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

}  // namespace platform
