#include "platform/ui/input.h"

#include <array>

namespace platform {

static std::array<std::optional<Vec2>, 4> lane_points;

void SetLanePoint(int lane, std::optional<Vec2> screen_point) { lane_points.at(lane) = screen_point; }
std::optional<Vec2> LanePoint(int lane) { return lane_points.at(lane); }

}  // namespace platform
