#include <benchmark/benchmark.h>

#include "app/simulate.h"
#include "playroom/core/solo_play.h"
#include "tests/allocations.h"

namespace game {
namespace {

// One hold on each lane, held, and 56 taps above them.
void FrameOfFullLanes(benchmark::State& state) {
  BeatmapModel chart;
  chart.Bpm = 120;
  for (int lane = 0; lane < kLaneCount; ++lane)
    chart.Actions.push_back({.ts = 1000, .at = 2, .keyValue = lane, .duration = 3000});
  for (int tap = 0; tap < 56; ++tap) chart.Actions.push_back({.ts = 2100 + tap * 20, .keyValue = tap % kLaneCount});

  SoloRoom room;
  SoloPlay play(chart, {.hp = 100, .length = 10000}, room);
  play.states.Enter(PlayState::Playing);
  const size_t before = Allocations();
  double now = 984;
  for (; now < 1900; now += 16) {
    play.Frame(now);
    if (now == 1000) play.Lanes({true, true, true, true}, now);
  }
  for (auto _ : state) play.Frame(now);  // time stands still, so that all frames are alike
  state.counters["allocations"] = double(Allocations() - before);
  state.counters["notes"] = double(play.Visible().size());
}
BENCHMARK(FrameOfFullLanes)->Unit(benchmark::kMicrosecond);

// Five minutes, 5,000 notes, all of them played; with reading the scenario and writing the result.
void SimulateLongSong(benchmark::State& state) {
  constexpr int kNotes = 5000, kLength = 300'000;
  std::string notes, touches;
  for (int i = 0; i < kNotes; ++i) {
    const std::string comma = i ? "," : "", lane = std::to_string(i % kLaneCount);
    const int ts = 1000 + i * 59;
    notes += comma + R"({"ts":)" + std::to_string(ts) + R"(,"key":)" + lane;
    notes += i % 10 ? R"(,"action_type":1})" : R"(,"action_type":2,"duration":130})";
    touches += comma + "[" + std::to_string(ts) + "," + lane + ",1],[" + std::to_string(ts + 58) + "," + lane + ",0]";
  }
  const std::string scenario = R"({"frame_ms":16,"hp":100000,"beatmap":{"bpm":120,"total_time":)" +
                               std::to_string(kLength) + R"(,"actions":[)" + notes + R"(]},"touches":[)" + touches +
                               "]}";
  for (auto _ : state) benchmark::DoNotOptimize(SimulateScenario(scenario, false));
}
BENCHMARK(SimulateLongSong)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
