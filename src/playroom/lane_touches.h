#pragma once
// Turns the fingers on the screen into the state of the four lanes. Each lane is a quarter of the screen's width, over
// its whole height; what lies beyond the sides belongs to the outer lanes.

#include <array>
#include <functional>
#include <optional>

#include "platform/draw/screen.h"
#include "songs/beatmap.h"

namespace game {

class LaneTouches : public platform::Component {
 public:
  using Lanes = std::array<bool, kLaneCount>;
  // All four lanes, whenever one of them changes, with the age of the touch in seconds.
  std::function<void(const Lanes&, double age)> TouchStatusChangedHandler;

  static std::optional<GameDetailKeyType> JudgeGameDetailKeyType(platform::Vec2 screen_point);

 protected:
  void Created() override;
  void Frame() override { JudgeTouchInfos(platform::MachineTime()); }

 private:
  void JudgeTouchInfos(double time, int but_finger = -1);
  Lanes reported_{};
};

}  // namespace game
