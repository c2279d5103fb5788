/*
 * Times the frame loop under load: objects with a hook, waiting tasks, running tweens and a list
 * of 5000 rows. The benchmarks share one world and one clock, so those that make objects clear the
 * world before and after. Time moves in fixed steps of 0.016 seconds, whatever a round really
 * takes.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "platform/ui/list.h"

using namespace platform;

namespace {

struct Idle : Component {
  void Frame() override {}
};

void ObjectsWithAFrameHook(benchmark::State& state) {
  ClearWorld();
  for (int i = 0; i < state.range(0); ++i) Object::Make("o").Add<Idle>();
  // Keeps the first frame of the new objects out of the measurement.
  StepFrame(0.016);
  for (auto _ : state) StepFrame(0.016);
  ClearWorld();
}
BENCHMARK(ObjectsWithAFrameHook)->Arg(10000)->Unit(benchmark::kMillisecond);

Task<> Sleep(bool* end) {
  while (!*end) co_await NextFrame();
}
void TaskWaitsAndWakes(benchmark::State& state) {
  bool end = false;
  for (int i = 0; i < 1000; ++i) Sleep(&end);
  for (auto _ : state) {
    AdvanceTime(0.016);
    RunWaits();
  }
  state.SetItemsProcessed(state.iterations() * 1000);  // the time of one is the inverse
  // Each task holds a pointer to this local, so all of them have to wake once more and finish
  // before the function returns.
  end = true;
  AdvanceTime(0.016);
  RunWaits();
}
BENCHMARK(TaskWaitsAndWakes);

void TweensRun(benchmark::State& state) {
  ClearWorld();
  const Object object = Object::Make("o");
  // Without Repeat the tweens of one second would be over after 63 steps, and the rest would time
  // nothing.
  for (int i = 0; i < 1000; ++i) MoveTo(object, {1, 1}, 1).Repeat();
  for (auto _ : state) {
    AdvanceTime(0.016);
    RunTweens();
  }
  state.SetItemsProcessed(state.iterations() * 1000);
  ClearWorld();
}
BENCHMARK(TweensRun);

struct BenchRow : View {
  Text title = ui("title"), artist = ui("artist"), best = ui("best");
  Button play = ui("play");
};
List MakeList() {
  ClearWorld();
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  const List list(Layout::Parse("songs", "list songs fill spacing=16").Make(canvas));
  list.Rows<BenchRow>(176, [] { return 5000; }, [](BenchRow& row, int i) { row.title = std::to_string(i); });
  return list;
}
void ShowFrame() {
  static DrawList drawing;
  StepFrame(0.016);
  DrawScene(drawing);
}

void ListOf5000OpensWithItsFirstFrame(benchmark::State& state) {
  for (auto _ : state) {
    MakeList().Reload();
    ShowFrame();
  }
  ClearWorld();
}
BENCHMARK(ListOf5000OpensWithItsFirstFrame)->Unit(benchmark::kMillisecond);

void ListOf5000Scrolls(benchmark::State& state) {
  const List list = MakeList();
  list.Reload();
  float offset = 0;
  for (auto _ : state) {
    // Rows of 176 with 16 between them make about 960,000, so the list turns back before its end.
    // A step of 100 brings in a new row about every second frame.
    offset = offset > 900000 ? 0 : offset + 100;
    list.part()->Move(offset);
    ShowFrame();
  }
  ClearWorld();
}
BENCHMARK(ListOf5000Scrolls)->Unit(benchmark::kMillisecond);

}  // namespace
