#pragma once
// What stands between the mixer and a sound device.

#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>

namespace platform {

constexpr int kSampleRate = 48000;  // of the output; stereo

bool ConnectDevice();                         // before its first request; false while sound is recorded
void FillDevice(float* samples, int frames);  // on the device's thread: never waits for a frame, never allocates
void DisconnectDevice();                      // after its last request

// The audio clock. A device asks for samples in whole buffers, and late by as much as its thread was kept waiting, so
// single requests say little: the least late of the last ones tells how the device's time lies to the machine's. The
// clock runs with the machine and leans towards that, never by more than half its speed.
class AudioClock {
 public:
  void Follow(double now);                 // a device begins
  void Leave() { follows_ = false; }       // the machine's clock alone counts
  int64_t Sample(double now) const;        // heard by now, as the device's last requests tell
  void Heard(int64_t sample, double now);  // on the device's thread: this sample begins to sound about now
  double Read(double now);                 // seconds

 private:
  bool follows_ = false;
  double time_ = 0, last_ = HUGE_VAL;
  std::atomic<double> offset_ = 0;  // the machine's time when sample 0 was heard
  std::array<double, 32> offsets_;
  size_t requests_ = 0;
};

}  // namespace platform
