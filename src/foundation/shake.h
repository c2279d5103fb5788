#pragma once
// Tells when the player shakes the device:
//
//   const Scope listening = MobileShakeUtilities::Instance().Shaken.Subscribe([] { ... });

#include <array>

#include "foundation/singleton_mono.h"
#include "platform/system/device.h"

namespace game {

// Follows the acceleration slowly; a shake is a reading that lies far from it.
class ShakeFilter {
 public:
  using Reading = std::array<float, 3>;  // in g
  static constexpr float kFollow = 1 / 60.f, kThreshold = 2;

  explicit ShakeFilter(Reading rest) : usual_(rest) {}
  bool IsShake(const Reading& now) {
    float square = 0;
    for (size_t i = 0; i < now.size(); ++i) {
      usual_[i] += (now[i] - usual_[i]) * kFollow;
      square += (now[i] - usual_[i]) * (now[i] - usual_[i]);
    }
    return square >= kThreshold * kThreshold;
  }

 private:
  Reading usual_;
};

class MobileShakeUtilities : public SingletonMono<MobileShakeUtilities> {
 public:
  Signal<> Shaken;  // in each frame of the shake

 private:
  void Frame() override {
    if (filter_.IsShake(Acceleration())) Shaken();
  }
  ShakeFilter filter_{Acceleration()};
};

}  // namespace game
