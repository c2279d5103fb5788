#pragma once
// Clocks. The frame loop moves the running time; a test sets the machine's clock by hand.

#include <cstdint>

namespace platform {

double MachineTime();                     // seconds, never falls; from any thread
void SetMachineClock(double (*clock)());  // null: the machine's own
struct StoppedClock {                     // while one exists, the machine's clock stands still
  StoppedClock();
  ~StoppedClock();
  StoppedClock(const StoppedClock&) = delete;
};
int64_t UnixTimeMs();  // the device's date, in ms since 1970

// Seconds, as the present frame sees them. Scaled time stands still while the time scale is 0 or the application is
// paused.
double FrameTime();
double UnscaledFrameTime();
double RunningTime();
double UnscaledRunningTime();
int64_t FrameCount();

double TimeScale();
void SetTimeScale(double scale);  // 0: paused, 1: runs

void AdvanceTime(double seconds);  // one frame on; called by the frame loop
void PassTime(double seconds);     // without a frame

}  // namespace platform
