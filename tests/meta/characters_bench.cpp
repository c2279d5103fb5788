// The character page with 500 singers; the drawing itself is left out.

#include <benchmark/benchmark.h>

#include "foundation/notifications.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "platform/ui/list.h"
#include "roles/own_roles_manager.h"

namespace game {
namespace {

void Win500() {
  OwnRolesManager& roles = OwnRolesManager::Instance();
  for (int i = 0; i < 500; ++i) roles.AddRole({.Rid = std::to_string(i), .Title = "Singer " + std::to_string(i)});
}

struct Frame {
  DrawList list;
  void Step() {
    StepFrame(0.016);
    DrawScene(list);
    benchmark::DoNotOptimize(list.Vertices().data());
  }
};

void JumpTo(BusEventCode page) { Eventbus::Instance().SendEvent({.Code = page}); }

void FirstFrameOfTheCharacterPage(benchmark::State& state) {
  Win500();
  Frame frame;
  for (auto _ : state) {
    state.PauseTiming();
    LoadScene("MainRoom");
    for (int i = 0; i < 3; ++i) frame.Step();
    state.ResumeTiming();
    JumpTo(BusEventCode::JumpToRole);
    frame.Step();
    state.PauseTiming();
    JumpTo(BusEventCode::JumpToMain);
    state.ResumeTiming();
  }
  ClearWorld();
}
BENCHMARK(FirstFrameOfTheCharacterPage)->Unit(benchmark::kMillisecond);

void ScrollingTheCharacters(benchmark::State& state) {
  Win500();
  Frame frame;
  LoadScene("MainRoom");
  frame.Step();
  JumpTo(BusEventCode::JumpToRole);
  for (int i = 0; i < 60; ++i) frame.Step();
  const List roles(FindVisible("RoleEditor/list"));
  float offset = 0;
  for (auto _ : state) {
    roles.part()->SetOffset(offset += 96);  // a new row every fourth frame
    frame.Step();
    if (offset > 60'000) offset = 0;
  }
  JumpTo(BusEventCode::JumpToMain);
  ClearWorld();
}
BENCHMARK(ScrollingTheCharacters)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game
