/*
 * Turns the machine's time into a clock that never falls and leans, by bounded steps, towards the
 * pace that a device's requests tell.
 */
#include <algorithm>
#include <cmath>

#include "platform/sound/sound_device.h"

namespace platform {

void AudioClock::Follow(double now) {
  offset_ = now - Read(now);
  offsets_.fill(offset_);
  follows_ = true;
}

int64_t AudioClock::Sample(double now) const { return std::llround((now - offset_) * kSampleRate); }

void AudioClock::Heard(int64_t sample, double now) {
  offsets_[requests_++ % offsets_.size()] = now - static_cast<double>(sample) / kSampleRate;
  offset_ = *std::min_element(offsets_.begin(), offsets_.end());
}

double AudioClock::Read(double now) {
  const double passed = std::max(0.0, now - last_);
  last_ = now;
  time_ += passed;
  if (follows_) {
    const double error = now - offset_ - time_;
    // With passed 0.02 and error 0.1 the share is 0.08, so time gains 0.008 more; the bound here
    // is 0.01.
    time_ += std::clamp(error * std::min(1.0, passed / 0.25), -passed / 2, passed / 2);
  }
  return time_;
}

}  // namespace platform
