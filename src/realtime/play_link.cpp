#include "realtime/play_link.h"

#include "foundation/app_state.h"
#include "platform/net/socket.h"
#include "realtime/datagram.h"
#include "shell/user_profile_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kTick = 0.01;                                    // s; how long a hit may wait for its datagram
constexpr int kPings = 5, kUsualPing = 200, kLongestPing = 2000;  // ms

// The server's clock, without the jumps that the device's date makes.
double ServerNow() {
  static const double offset = static_cast<double>(AppState::ServerTime()) - MachineTime() * 1000;
  return MachineTime() * 1000 + offset;
}

struct Echoes {
  std::mutex mutex;
  std::map<int, double> at;  // by number
};

Task<std::vector<int>> PingServer(UdpServer server, int limit) {
  const std::string player = UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
  const auto echoes = std::make_shared<Echoes>();
  UdpSocket socket(server.ip, server.port, [echoes](std::string_view datagram, double time) {
    const auto echo = ReadDatagram(datagram);
    const std::lock_guard lock(echoes->mutex);
    if (echo && echo->type == Datagram::Ping) echoes->at.emplace(echo->number, time);
  });
  std::vector<double> left;
  const auto round_trips = [&] {
    const std::lock_guard lock(echoes->mutex);
    std::vector<int> times(kPings, limit);
    for (size_t i = 0; i < left.size(); ++i)
      if (const auto echo = echoes->at.find(static_cast<int>(i) + 1); echo != echoes->at.end())
        times[i] = std::min(limit, static_cast<int>((echo->second - left[i]) * 1000));
    return std::pair(times, echoes->at.size() == left.size());
  };
  for (int number = 1; number <= kPings; ++number) {
    Datagram ping{.number = number, .player = player, .type = Datagram::Ping};
    ping.ts = UnixTimeMs();
    left.push_back(MachineTime());
    socket.Send(WriteDatagram(ping));
    // The first one also wakes the way there.
    if (number == 1) co_await Until([&] { return round_trips().second || (MachineTime() - left[0]) * 1000 > limit; });
    else if (number < kPings) co_await UnscaledDelay(20);
  }
  co_await Until([&] { return round_trips().second || (MachineTime() - left.back()) * 1000 > limit; });
  co_return round_trips().first;
}

}  // namespace

Task<std::map<std::string, std::vector<int>>> PingServers(std::vector<UdpServer> servers, int limit_ms) {
  limit_ms = limit_ms < 1 ? kUsualPing : std::min(limit_ms, kLongestPing);
  std::vector<Task<std::vector<int>>> running;
  for (const UdpServer& server : servers) running.push_back(PingServer(server, limit_ms));
  std::map<std::string, std::vector<int>> times;
  for (size_t i = 0; i < servers.size(); ++i) times[servers[i].ip] = co_await std::move(running[i]);
  co_return times;
}

PlayLink::PlayLink(const UdpServer& server, std::string token, std::string player, bool one_on_one,
                   const PingConfig& pings)
    : channel_(std::make_shared<Channel>(HitStream(token, std::move(player), one_on_one, pings))),
      server_(server),
      token_(token) {
  channel_->socket =
      std::make_unique<UdpSocket>(server.ip, server.port, [to = channel_.get()](std::string_view datagram, double) {
        const std::lock_guard lock(to->mutex);
        to->stream.Accept(datagram, ServerNow());
      });
  OnNetwork([channel = std::weak_ptr(channel_)] { Run(channel); });
}

void PlayLink::Log() const {
  const std::lock_guard lock(channel_->mutex);
  Json report = channel_->stream.Report();
  report.Set("token", token_).Set("remote_ip", server_.ip);
  Tracker::Send("online_vs", "udp_lag", report.Members());
}

void PlayLink::Run(const std::weak_ptr<Channel>& weak) {
  const auto channel = weak.lock();
  if (!channel) return;
  {
    const std::lock_guard lock(channel->mutex);
    while (auto datagram = channel->stream.Next(ServerNow())) channel->socket->Send(std::move(*datagram));
  }
  OnNetwork([weak] { Run(weak); }, kTick);
}

Task<> PlayLink::Open(std::stop_token stop) {
  return [](std::shared_ptr<Channel> channel, std::stop_token token) -> Task<> {
    co_await Until(
        [=] {
          const std::lock_guard lock(channel->mutex);
          return channel->stream.Answered();
        },
        token);
  }(channel_, stop);
}

News PlayLink::Take() {
  const std::lock_guard lock(channel_->mutex);
  return channel_->stream.Take();
}

int PlayLink::Patience() const {
  const std::lock_guard lock(channel_->mutex);
  return channel_->stream.Patience();
}

bool PlayLink::Slow(const std::string& player) const {
  const std::lock_guard lock(channel_->mutex);
  return channel_->stream.Slow(player, ServerNow());
}

}  // namespace game
