#include <benchmark/benchmark.h>

#include "battle/battle.h"
#include "tests/allocations.h"

namespace game {
namespace {

struct Listener : Mechanic {  // as most of them: it looks at each hit and at each frame
  void Judged(Fighter& by, const Hit& hit, const Note*) override { seen += by.role + hit.combo; }
  void Frame(double now) override { seen += now > 0; }
  int seen = 0;
};

// A song of five minutes with 5000 notes; the others sing from records, or live. Wanted: 0.5 µs a frame for two, 1 µs for
// nine with ten mechanics, without allocations.
void BM_BattleFrame(benchmark::State& state) {
  const size_t singers = size_t(state.range(0)), mechanics = size_t(state.range(1));
  const bool live = state.range(2);
  BeatmapModel chart{.Bpm = 120, .Speed = 1, .TotalTime = 300'000};
  const auto record = std::make_shared<HitRecord>(HitRecord{.role = HitType::BOSS});
  for (int i = 0; i < 5000; ++i) {
    const int ts = 1000 + 59 * i;
    const bool rival = i % 2, hold = i % 10 < 2;
    chart.Actions.push_back(
        {.ts = ts, .at = hold ? 2 : 1, .keyValue = i / 2 % 4, .hitType = rival ? 1 : 2, .duration = hold ? 500 : 0});
    if (rival)
      record->actions.push_back(
          {.ts = ts, .key = i / 2 % 4, .ts_hit_offset = ts + 20, .ts_hit_end = hold ? ts + 500 : 0, .hit_result = 5});
  }
  const Fighter recorded{.id = "rival", .side = PlayType::Boss, .record = record};
  int64_t frames = 0, allocations = 0;
  for (auto _ : state) {
    state.PauseTiming();
    Match match;
    match.stage.Difficulty = 5;
    match.fighters.assign(singers, recorded);
    match.fighters[0] = {.id = "player"};
    for (size_t i = 1; i < singers; ++i) match.fighters[i].live = live;
    PlayView view;
    Battle battle(match, chart, chart.TotalTime, view);
    for (size_t i = 0; i < mechanics; ++i) battle.mechanics.push_back(std::make_unique<Listener>());
    const std::vector<Hit> arriving = live ? Perform(battle.timeline, recorded) : std::vector<Hit>();
    size_t next = 0;
    const int64_t before = Allocations();
    state.ResumeTiming();
    for (double now = 0; !battle.Over(); now += 16, ++frames) {
      const int lane = int(now / 118) % 4;
      const bool down = int(now) % 118 < 64;
      battle.Lanes({down && lane == 0, down && lane == 1, down && lane == 2, down && lane == 3}, now);
      battle.Frame(now);
      for (; next < arriving.size() && arriving[next].at <= now; ++next)
        for (size_t i = 1; i < singers; ++i) battle.Apply(match.fighters[i], arriving[next]);
    }
    state.PauseTiming();
    allocations += Allocations() - before;
    state.ResumeTiming();
  }
  state.counters["frame"] =
      benchmark::Counter(double(frames), benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
  state.counters["allocations"] = double(allocations);
}
BENCHMARK(BM_BattleFrame)
    ->ArgNames({"singers", "mechanics", "live"})
    ->Args({2, 0, 0})
    ->Args({2, 0, 1})
    ->Args({4, 10, 1})
    ->Args({6, 10, 1})
    ->Args({9, 10, 0})
    ->Args({9, 10, 1})
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
