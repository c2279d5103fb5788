// A configuration of 1 MB arrives while the game runs: what does it cost the frames?

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

#include "devserver/server.h"
#include "net/ab_manager.h"
#include "net/cacheable_download.h"
#include "platform/data/files.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

// The route registers itself while the program starts, before a server exists. An entry takes
// nearly 150 bytes, and 7000 of them make about 1 MB.
const devserver::Route large("GET", "/bench/configuration", [](const devserver::Request&) {
  Json sections;
  for (int i = 0; i < 7000; ++i)
    sections.Set("key" + std::to_string(i),
                 Json::Object{{"title", std::string(100, 'x')}, {"size", i}, {"loop", true}});
  return devserver::Ok(std::move(sections));
});

void LargeConfiguration(benchmark::State& state) {
  // A directory of its own keeps the cache away from other runs; it is deleted at the end.
  const std::string directory = PrivateName("/tmp/game_bench");
  SetDataDirectory(directory);
  devserver::Server server;
  ABManager::OwnAPIHost = server.Origin();
  double longest = 0;
  size_t bytes = 0;
  for (auto _ : state) {
    const auto data = CacheableDownload::GetData<Json>(NetworkHelper::GetRequest("/bench/configuration"), "bench");
    while (!data.Ended()) {
      const double before = MachineTime();
      // The step alone is timed. The sleep below gives other threads room to work and isn't part
      // of the longest frame.
      StepFrame(0.016);
      longest = std::max(longest, MachineTime() - before);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    bytes = ReadFile(TemporaryDirectory() + "/WebCache/bench_nd").size();
  }
  state.counters["longest_frame_ms"] = longest * 1000;
  state.counters["bytes"] = static_cast<double>(bytes);
  DeleteDirectory(directory);
}
// Real time is measured because the loop sleeps, which processor time would leave out.
BENCHMARK(LargeConfiguration)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace game
