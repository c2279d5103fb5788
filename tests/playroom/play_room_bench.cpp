#include <benchmark/benchmark.h>

#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "songs/play.h"
#include "tests/platform/test_clip.h"

namespace game {
namespace {
using namespace platform;

double machine = 0;

// Sixteen notes a second on four lanes, all of them hit, with everything that is then shown; the drawing itself is left
// out.
void FrameOfPlayRoom(benchmark::State& state) {
  constexpr int kLength = 600'000;
  SetMachineClock([] { return machine; });
  auto step = [list = DrawList()]() mutable {
    machine += 0.016;
    StepFrame(0.016);
    DrawScene(list);
    benchmark::DoNotOptimize(list.Vertices().data());
  };
  BeatmapModel chart;
  chart.Bpm = 120;
  chart.TotalTime = kLength;
  for (int ts = 1000; ts < kLength; ts += 250)
    for (int lane = 0; lane < kLaneCount; ++lane) chart.Actions.push_back({.ts = ts, .keyValue = lane});
  StageModel stage;
  stage.MetaModel.GameConfig = GameConfigure{.GfList = {"GF_selfmade"}, .BgList = {"BG_1"}};
  Play play(stage, "");
  play.hp = 100;
  play.assets->chart = chart;
  play.assets->music = Ramp(48000);
  Play::Begin(play);
  LoadScene("PlayRoom");
  step(), step();
  RunSteps("auto");
  for (int i = 0; i < 400; ++i) step();
  for (auto _ : state) step();
  state.counters["score"] = std::stod("0" + Text(FindVisible("scoreNumLabel")).Get());
  ClearWorld();
  SetMachineClock(nullptr);
}
BENCHMARK(FrameOfPlayRoom)->Unit(benchmark::kMicrosecond)->Iterations(20000);

}  // namespace
}  // namespace game
