#pragma once
// A sound device whose every sample is known: its own idea of a second, buffers of any size, a thread that wakes late.

#include <algorithm>
#include <cmath>
#include <random>

#include "platform/sound/sound_device.h"

struct SimulatedDevice {
  const char* name;
  int smallest, largest;   // frames of a buffer
  double late;             // its thread wakes up to so many seconds late, now and then three times that
  double fast;             // its second is this much shorter than the machine's
  double stands_at = 1e9;  // stops for 0.3 s at this time
};

inline const SimulatedDevice kSimulatedDevices[] = {
    {"10 ms buffers", 480, 480, 0.003, 100e-6},
    {"20 ms buffers", 960, 960, 0.005, -100e-6},
    {"40 ms buffers", 1920, 1920, 0.010, 50e-6},
    {"changing buffers", 480, 1920, 0.008, -50e-6},
};

struct ClockErrors {
  int falls = 0;        // reads that were earlier than the one before
  double worst_ms = 0;  // farthest from the sample that was heard
  double last_ms = 0;
};

// Reads the clock at 60 frames a second. A device asks for a buffer when the one before begins to sound.
inline ClockErrors Simulate(const SimulatedDevice& device, double seconds) {
  std::mt19937 random(7);
  const auto chance = [&] { return std::uniform_real_distribution<>(0, 1)(random); };
  const double rate = platform::kSampleRate * (1 + device.fast);
  platform::AudioClock clock;
  ClockErrors errors;
  double begins = 0, frame = 0, last = 0;  // when the present buffer begins to sound; when the next frame comes
  int64_t first = 0;                       // the buffer's first sample
  clock.Follow(0);
  while (frame < seconds) {
    const int size = device.smallest + static_cast<int>(chance() * (device.largest - device.smallest));
    const double asked = begins + device.late * chance() * (chance() < 0.02 ? 3 : 1), ends = begins + size / rate;
    const auto read = [&](double until) {
      for (; frame < until; frame += 1 / 60.0) {
        const double now = clock.Read(frame), heard = first + std::max(0.0, frame - begins) * rate;
        if (now < last) ++errors.falls;
        last = now;
        errors.last_ms = std::abs(now - heard / platform::kSampleRate) * 1000;
        errors.worst_ms = std::max(errors.worst_ms, errors.last_ms);
      }
    };
    read(std::min(asked, ends));
    clock.Heard(first, asked);
    read(ends);
    const bool stands = begins <= device.stands_at && device.stands_at < ends;
    first += size;
    begins = ends + (stands ? 0.3 : 0);
  }
  return errors;
}
