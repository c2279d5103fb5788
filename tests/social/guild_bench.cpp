// A guild of 500; the drawing itself is left out.

#include <benchmark/benchmark.h>

#include "platform/tree/scene.h"
#include "social/guild/guild.h"

namespace game {
namespace {

GuildDetail Of500() {
  GuildDetail guild;
  guild.info = {.id = "1", .name = "Everybody", .level = 1, .members = 500, .most = 500};
  for (int i = 0; i < 500; ++i) {
    const std::string name = "Singer " + std::to_string(i);
    guild.Full.push_back({.player = {.User = UserModel{.ScreenName = name, .PlayerID = std::to_string(i)},
                                     .GameState = GameState(i % 3)}});
  }
  return guild;
}

void FirstFrameOfALargeGuild(benchmark::State& state) {
  const GuildDetail guild = Of500();
  AppState::Guild = std::make_shared<const GuildPlayerIntroModel>("1", "Everybody", GuildDuty::None);
  DrawList list;
  for (auto _ : state) {
    state.PauseTiming();
    ClearWorld();
    StepFrame(0.016);
    state.ResumeTiming();
    ShowGuildHome();
    Guild::Instance().Detail.Now = guild;
    StepFrame(0.016);
    DrawScene(list);
  }
  ClearWorld();
}
BENCHMARK(FirstFrameOfALargeGuild)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
