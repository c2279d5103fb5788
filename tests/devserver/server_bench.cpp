#include <benchmark/benchmark.h>

#include "client.h"
#include "devserver/content.h"
#include "devserver/plays.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

void StartAndStop(benchmark::State& state) {
  for (auto _ : state) Server server;
}
BENCHMARK(StartAndStop)->Unit(benchmark::kMillisecond);

// What a player with many plays behind him pays for: the last 200 reports are written with each new one.
void CountAPlay(benchmark::State& state) {
  const std::string file = platform::TemporaryDirectory() + "/bench.db";
  Server server(0, file);
  int round = 0;
  const auto play = [&] {
    server.Do([&] {
      const Request request{.account = "a", .server = &server};
      Count(request,
            {.round = platform::PlainRandomId(), .sid = "neon_tide-1", .score = ++round, .progress = 100, .won = true});
    });
  };
  for (int i = 0; i < 200; ++i) play();
  for (auto _ : state) play();
  platform::DeleteFile(file);
}
BENCHMARK(CountAPlay)->Unit(benchmark::kMillisecond);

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
