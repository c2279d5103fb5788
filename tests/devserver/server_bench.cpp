#include <benchmark/benchmark.h>

#include "client.h"
#include "devserver/content.h"
#include "devserver/server.h"

namespace game::devserver {
namespace {

void StartAndStop(benchmark::State& state) {
  for (auto _ : state) Server server;
}
BENCHMARK(StartAndStop)->Unit(benchmark::kMillisecond);

const Route publish("GET", "/bench/pictures", [](const Request& request) {
  for (int i = 0; i < 200; ++i)
    Published(request, "bench/" + std::to_string(i), [] { return std::string(20'000, 'p'); });
  return Ok();
});

// Ten transfers side by side, as the picture cache has them.
void TwoHundredPictures(benchmark::State& state) {
  const Server server;
  Ask(server.Origin() + "/bench/pictures");
  for (auto _ : state) {
    std::vector<platform::HttpTransfer> running;
    for (int next = 0; next < 200 || !running.empty();) {
      while (next < 200 && running.size() < 10)
        running.emplace_back(
            platform::HttpRequest{.url = server.Origin() + "/content/bench/" + std::to_string(next++)});
      platform::RunPosted();
      std::erase_if(running, [](const platform::HttpTransfer& transfer) { return transfer.Done(); });
    }
  }
}
BENCHMARK(TwoHundredPictures)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game::devserver
