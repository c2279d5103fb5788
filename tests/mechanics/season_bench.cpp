#include <benchmark/benchmark.h>

#include "app/play_song.h"
#include "battle/battle_room.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"

namespace game {
namespace {
using namespace platform;

double machine = 0;

// All that a season adds to a battle of two, in the middle of a phase or with a visitor. Wanted: 0.5 µs a frame.
void SeasonFrame(benchmark::State& state, const char* season) {
  SetMachineClock([] { return machine; });
  SetScreenSize({1080, 1920});
  PrepareBattle("", "", 2, season);
  const std::shared_ptr<Match> match = Match::Current;
  match->clock = [] { return int64_t(machine * 1000); };
  LoadScene("BattleRoom");
  const auto step = [] {
    machine += 0.016;
    StepFrame(0.016);
  };
  while (!match->start) step();  // loads on other threads
  const auto player = RunSteps("auto");
  for (int i = 0; i < 2000; ++i) step();
  auto* room = FindAny<BattleRoom>();
  const double now = room->field->Now();
  for (auto _ : state) room->battle.Tell([&](Mechanic& mechanic) { mechanic.Frame(now); });
  ClearWorld();
  Match::Current = nullptr;
  SetMachineClock(nullptr);
}
BENCHMARK_CAPTURE(SeasonFrame, none, "");
BENCHMARK_CAPTURE(SeasonFrame, street_and_sea, "street_and_sea");
BENCHMARK_CAPTURE(SeasonFrame, the_last_tram, "the_last_tram");
BENCHMARK_CAPTURE(SeasonFrame, salt_and_sugar, "salt_and_sugar");
BENCHMARK_CAPTURE(SeasonFrame, big_and_small, "big_and_small");
BENCHMARK_CAPTURE(SeasonFrame, shields, "12");

}  // namespace
}  // namespace game
