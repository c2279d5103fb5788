#include "playroom/frame_rates.h"

#include <algorithm>

#include "net/device_info.h"
#include "platform/run/time.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kSettle = 2, kLate = 1.0 / 30;  // s

}  // namespace

void FrameRates::Frame() {
  const double length = UnscaledFrameTime();
  settled_ += length;
  if (settled_ < kSettle) return;
  sum_ += length;
  longest_ = std::max(longest_, length);
  late_ += length > kLate;
  ++frames_;
}

void FrameRates::Destroyed() {
  if (frames_ == 0) return;
  Json::Object extra{{"fps", frames_ / sum_}, {"longest_ms", longest_ * 1000}, {"late", late_}, {"frames", frames_}};
  for (const auto& [name, value] : DeviceInfoUtils::GetDeviceInfoDict()) extra.emplace_back(name, value);
  Tracker::Send("performance_frame_rate", room_, extra);
}

}  // namespace game
