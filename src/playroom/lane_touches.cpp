#include "playroom/lane_touches.h"

#include <algorithm>

#include "platform/ui/widgets.h"

namespace game {
using namespace platform;

std::optional<GameDetailKeyType> LaneTouches::JudgeGameDetailKeyType(Vec2 point) {
  const Vec2 screen = ScreenSize();
  if (point.y < 0 || point.y > screen.y) return std::nullopt;
  // The border between two lanes belongs to the left one.
  for (int lane = 0; lane < kLaneCount - 1; ++lane)
    if (point.x <= screen.x * float(lane + 1) / kLaneCount) return GameDetailKeyType(lane);
  return GameDetailKeyType::Forth;
}

void LaneTouches::Created() {
  FingerDown.Subscribe(this, [this](const Finger& finger) { JudgeTouchInfos(finger.time); });
  FingerUp.Subscribe(this, [this](const Finger& finger) { JudgeTouchInfos(finger.time, finger.id); });
}

void LaneTouches::JudgeTouchInfos(double time, int but_finger) {
  Lanes lanes{};
  for (const Finger& finger : Fingers()) {
    if (finger.id == but_finger || finger.touched.GetAbove<ButtonPart>()) continue;
    if (const auto lane = JudgeGameDetailKeyType(finger.point)) lanes[size_t(*lane)] = true;
  }
  if (lanes == reported_) return;
  reported_ = lanes;
  if (TouchStatusChangedHandler) TouchStatusChangedHandler(lanes, std::max(0.0, MachineTime() - time));
}

}  // namespace game
