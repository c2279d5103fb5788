#include <benchmark/benchmark.h>

#include "app/play_song.h"
#include "battle/match.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "tests/allocations.h"

namespace game {
namespace {
using namespace platform;

double machine = 0;

// Nine singers against one, all of them moving. Wanted: 300 µs for the draw list, as much for all else.
void Crowd(benchmark::State& state) {
  SetMachineClock([] { return machine; });
  SetScreenSize({1080, 1920});
  PrepareBattle("", "", kMostSingers, "");
  const std::shared_ptr<Match> match = Match::Current;
  match->clock = [] { return int64_t(machine * 1000); };
  LoadScene("BattleRoom");
  DrawList list;
  const auto step = [] {
    machine += 0.016;
    StepFrame(0.016);
  };
  while (!match->Self().actor) step();  // loads on other threads
  const auto player = RunSteps("auto");
  for (int i = 0; i < 1500; ++i) step();
  const bool draws = state.range(0);
  const size_t before = Allocations();
  for (auto _ : state) {
    if (draws) {
      state.PauseTiming();
      step();
      state.ResumeTiming();
      DrawScene(list);
    } else {
      step();
    }
  }
  state.counters["allocations"] = double(Allocations() - before) / double(state.iterations());
  DrawScene(list);
  state.counters["score"] = match->Self().tally.score;
  state.counters["triangles"] = double(list.Corners().size() / 3);
  ClearWorld();
  Match::Current = nullptr;
  SetMachineClock(nullptr);
}
BENCHMARK(Crowd)->ArgNames({"draws"})->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond)->Iterations(1500);

}  // namespace
}  // namespace game
