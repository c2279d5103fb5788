// How well live players reach each other through the local server, on a good line and on a bad one.

#include <benchmark/benchmark.h>

#include <ctime>

#include "devserver/datagrams.h"
#include "devserver/listener.h"
#include "platform/net/socket.h"
#include "realtime/link.h"
#include "realtime/play_link.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

const bool in_real_time = (frame_length = 0.001, true);
constexpr devserver::Line kBad{.lost = 0.2, .doubled = 0.1, .shortest = 20, .longest = 120};

const devserver::Messages opened("/ws/bench", devserver::Messages::kOpened, [](devserver::Socket& socket, const Json&) {
  socket.Send(Json::Object{{"type", 1010}});
});
const devserver::Messages probe("/ws/bench", WSMessageType::SyncTime,
                                [](devserver::Socket& socket, const Json& message) {
                                  socket.Answer(message, WSMessageType::SyncTime);
                                });

double NetworkThreadSeconds() {
  std::atomic<double> used = -1;
  OnNetwork([&] {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    used = double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
  });
  while (used < 0) std::this_thread::yield();
  return used;
}

// A thousand hits of a fast song, from one player to the other, who also plays.
void LiveHits(benchmark::State& state) {
  constexpr int kHits = 1000, kBetween = 60;  // ms
  devserver::Server server;
  devserver::OpenRelay(server, "token");
  if (state.range(0)) server.Live().SetLine(kBad);
  const UdpServer at{"127.0.0.1", server.Live().DatagramPort()};
  for (auto _ : state) {
    PlayLink one(at, "token", "one", true, {}), other(at, "token", "other", true, {});
    const Task<> both = All({one.Open(), other.Open()});
    FramesUntil([&] { return both.Ended(); });
    std::vector<double> sent, delays(kHits, -1);
    int doubled = 0;
    const double begun = MachineTime(), used = NetworkThreadSeconds();
    while (MachineTime() - begun < kHits * kBetween / 1000.0 + 2) {
      const double now = MachineTime();
      if (sent.size() < kHits && now - begun >= double(sent.size()) * kBetween / 1000.0) {
        const Hit hit{.ts = int(sent.size()), .result = InnerHitResult::Perfect};
        one.Send(hit), other.Send(hit);
        sent.push_back(now);
      }
      one.Take();
      for (const auto& [player, hit] : other.Take().hits) {
        doubled += delays[size_t(hit.ts)] >= 0;
        delays[size_t(hit.ts)] = (now - sent[size_t(hit.ts)]) * 1000;
      }
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    state.counters["thread_%"] = 100 * (NetworkThreadSeconds() - used) / (MachineTime() - begun);
    std::erase_if(delays, [](double delay) { return delay < 0; });
    std::ranges::sort(delays);
    state.counters["arrived"] = double(delays.size());
    state.counters["doubled"] = doubled;
    state.counters["median_ms"] = delays[delays.size() / 2];
    state.counters["p99_ms"] = delays[delays.size() * 99 / 100];
  }
}
BENCHMARK(LiveHits)->Arg(0)->Arg(1)->ArgName("bad_line")->Iterations(1)->Unit(benchmark::kSecond);

// How far two clocks are apart after one measurement each.
void CommonClock(benchmark::State& state) {
  devserver::Server server;
  const std::string url = server.SocketOrigin() + "/ws/bench";
  Link one(url, {}, {}), other(url, {}, {});
  Await(one.Open()), Await(other.Open());
  if (state.range(0)) server.Live().SetLine(kBad);
  double worst = 0;
  for (auto _ : state) {
    const Task<> both = All({one.SyncClock(), other.SyncClock()});
    FramesUntil([&] { return both.Ended(); });
    worst = std::max(worst, std::abs(double(one.Now() - other.Now())));
  }
  state.counters["worst_ms"] = worst;
}
BENCHMARK(CommonClock)->Arg(0)->Arg(1)->ArgName("bad_line")->Iterations(20)->Unit(benchmark::kMillisecond);

// From the server's return to a usable room, or to a usable link of the app's own, which takes its time.
void Reopening(benchmark::State& state) {
  auto server = std::make_unique<devserver::Server>();
  const int port = server->Port();
  ABManager::OwnWebSocketHost = server->SocketOrigin();
  Link room(server->SocketOrigin() + "/ws/bench", {}, {});
  Link& link = state.range(0) ? Home() : room;
  Await(link.Open());
  double worst = 0;
  for (auto _ : state) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    server.reset();
    FramesUntil([&] { return link.State == LinkState::Reopening; });
    std::this_thread::sleep_for(std::chrono::milliseconds(1700));
    server = std::make_unique<devserver::Server>(port);
    const double back = MachineTime();
    FramesUntil([&] { return link.State == LinkState::Available; });
    worst = std::max(worst, MachineTime() - back);
  }
  state.counters["worst_s"] = worst;
}
BENCHMARK(Reopening)->Arg(0)->Arg(1)->ArgName("home")->Iterations(5)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace game
