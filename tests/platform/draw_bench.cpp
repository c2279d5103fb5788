/*
 * Times the filling of a draw list, the painting of it in software and the layout of a text that
 * keeps changing.
 */
#include <benchmark/benchmark.h>

#include "platform/draw/draw.h"

using namespace platform;

// A full screen that doesn't change.
static void FillList(DrawList& list) {
  const TextStyle style{.size = 36};
  const auto card = ShapeSprite({.corner = 24});
  list.Start({1080, 1920});
  // Twenty to a row, 50 apart, and 15 rows, 120 apart: the last begins at 14 * 120 = 1680.
  for (int i = 0; i < 300; ++i)
    list.Quad(card->texture, {}, {i % 20 * 50.f, i / 20 * 120.f, 48, 100}, {0.1f, 0.1f, 0.1f, 0.1f}, {});
  for (int i = 0; i < 60; ++i)
    list.Text(*LayOutText("Song title " + std::to_string(i), style, 500), {}, {i % 2 * 540.f, i / 2 * 60.f + 100}, {});
}

static void BuildDrawList(benchmark::State& state) {
  DrawList list;
  for (auto _ : state) FillList(list);
}
BENCHMARK(BuildDrawList)->Unit(benchmark::kMicrosecond);

static void PaintWithoutCard(benchmark::State& state) {
  DrawList list;
  FillList(list);
  for (auto _ : state) benchmark::DoNotOptimize(PaintPicture(list, Color::Hex(0)));
}
BENCHMARK(PaintWithoutCard)->Unit(benchmark::kMillisecond);

static void LayOutRunningNumber(benchmark::State& state) {
  const TextStyle style{.size = 80, .fixed_digits = true};
  int score = 0;
  // The number changes each round, as LayOutText hands out the same layout again for a text it has
  // already seen.
  for (auto _ : state) benchmark::DoNotOptimize(LayOutText(std::to_string(score += 37), style));
}
BENCHMARK(LayOutRunningNumber)->Unit(benchmark::kMicrosecond);
