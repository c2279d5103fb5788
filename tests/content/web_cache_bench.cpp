// A long list shows 200 small pictures that it never had before, on a screen with 60 frames a second.

#include "content/web_cache.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "devserver/server.h"
#include "platform/tree/scene.h"
#include "tests/content/small_picture.h"

namespace game {
namespace {

constexpr int kPictures = 200;

const devserver::Route picture("GET", "/bench/picture/*", [](const devserver::Request&) {
  return devserver::Reply{.body = SmallPng(), .headers = {{"Cache-Control", "max-age=600"}}};
});

void ManySmallPictures(benchmark::State& state) {
  using namespace std::chrono;
  const std::string directory = PrivateName("/tmp/game_bench");
  SetDataDirectory(directory);
  devserver::Server server;
  double longest = 0;
  int round = 0;
  for (auto _ : state) {
    std::vector<Task<TexturePtr>> loads;
    for (int i = 0; i < kPictures; ++i)
      loads.push_back(
          WebCacher::Load(server.Origin() + "/bench/picture/" + std::to_string(round) + "/" + std::to_string(i)));
    ++round;
    auto frame = steady_clock::now();
    while (!std::ranges::all_of(loads, &Task<TexturePtr>::Ended)) {
      const double before = MachineTime();
      StepFrame(1 / 60.0);
      longest = std::max(longest, MachineTime() - before);
      std::this_thread::sleep_until(frame += microseconds(16667));
    }
  }
  state.counters["longest_frame_ms"] = longest * 1000;
  WebCacher::DestroyImmediate();
  DeleteDirectory(directory);
}
BENCHMARK(ManySmallPictures)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace game
