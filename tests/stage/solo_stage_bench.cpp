#include <benchmark/benchmark.h>

#include "platform/tree/scene.h"
#include "stage/solo_stage.h"
#include "tests/allocations.h"

namespace game {
namespace {

// A whole stage that nods to a song of 120 beats a minute: its moves and its list of what to draw.
void FrameOfIdleStage(benchmark::State& state) {
  StageModel stage;
  stage.MetaModel.GameConfig = GameConfigure{
      .BfList = {"BF_selfmade"}, .GfList = {"GF_selfmade"}, .BossList = {"BOSS_selfmade"}, .BgList = {"BG_1"}};
  const Play play(stage, "");
  play.assets->chart.Bpm = 120;
  Object::Make("camera").Add<Camera>();
  SoloStage presenter(play);
  DrawList list;
  double now = 0;
  const auto frame = [&] {
    StepFrame(0.016);
    presenter.UpdateAnimation(now += 16);
    DrawScene(list);
  };
  for (int i = 0; i < 200; ++i) frame();
  const size_t before = Allocations();
  for (auto _ : state) frame();
  state.counters["allocations"] =
      benchmark::Counter(double(Allocations() - before), benchmark::Counter::kAvgIterations);
  state.counters["triangles"] = double(list.Corners().size() / 3);
  ClearWorld();
}
BENCHMARK(FrameOfIdleStage)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game
