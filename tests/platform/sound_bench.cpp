#include "platform/sound/sound.h"

#include <benchmark/benchmark.h>

#include "tests/platform/simulated_device.h"

using namespace platform;

static void AudioClockRead(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(AudioTime());
}
BENCHMARK(AudioClockRead);

static void AudioClockOverSimulatedDevice(benchmark::State& state) {
  const SimulatedDevice& device = kSimulatedDevices[state.range(0)];
  ClockErrors errors;
  for (auto _ : state) errors = Simulate(device, 600);
  state.SetLabel(device.name);
  state.counters["worst_ms"] = errors.worst_ms;
  state.counters["falls"] = errors.falls;
}
BENCHMARK(AudioClockOverSimulatedDevice)->DenseRange(0, std::size(kSimulatedDevices) - 1)->Iterations(1);
