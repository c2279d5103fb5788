#include "platform/run/time.h"

#include <atomic>
#include <chrono>

namespace platform {
namespace {

double SteadyTime() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::atomic<double (*)()> machine_clock = SteadyTime;
std::atomic<double> stopped_at = -1, left_out = 0;  // seconds; below 0: the clock runs

struct {
  double frame = 0, unscaled_frame = 0, running = 0, unscaled_running = 0, scale = 1;
  int64_t count = 0;
} now;

}  // namespace

double MachineTime() {
  const double stopped = stopped_at;
  return stopped >= 0 ? stopped : machine_clock.load(std::memory_order_relaxed)() - left_out;
}
void SetMachineClock(double (*clock)()) { machine_clock = clock ? clock : SteadyTime; }

StoppedClock::StoppedClock() { stopped_at = MachineTime(); }
StoppedClock::~StoppedClock() {
  left_out = machine_clock.load()() - stopped_at;
  stopped_at = -1;
}

int64_t UnixTimeMs() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

double FrameTime() { return now.frame; }
double UnscaledFrameTime() { return now.unscaled_frame; }
double RunningTime() { return now.running; }
double UnscaledRunningTime() { return now.unscaled_running; }
int64_t FrameCount() { return now.count; }
double TimeScale() { return now.scale; }
void SetTimeScale(double scale) { now.scale = scale; }

void AdvanceTime(double seconds) {
  now.unscaled_frame = seconds;
  now.frame = seconds * now.scale;
  now.unscaled_running += now.unscaled_frame;
  now.running += now.frame;
  ++now.count;
}

void PassTime(double seconds) { now.unscaled_running += seconds; }

}  // namespace platform
