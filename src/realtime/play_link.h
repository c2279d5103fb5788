#pragma once
// The hits of live players: datagrams of one play, which end with it.

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "platform/data/json.h"
#include "platform/net/socket.h"
#include "platform/run/task.h"
#include "playroom/core/hit.h"

namespace game {

struct ActionEvent {  // a skill, or a change of HP; counted from 1 by whoever adds it
  int id = 0, ts = 0, type = 0, cause = 0;
};
struct PlayMark {
  enum Kind : int { Begun, Over, PhaseOver } kind{};
  int phase = 0;
  std::map<std::string, int> scores;  // of the phase
};
struct GlobalMessage {   // the server's word to all players
  int id = 0, type = 0;  // 1 HP, 2 levels of NPCs, 3 scores of a phase, 4 a player's skill
  int bf_hp = 0, boss_hp = 0, phase = 0, event_type = 0, cause = 0;
  std::string player;
  std::vector<int> npc_levels;
  std::map<std::string, int> phase_scores;
};
struct CoinSync {
  int type = 0, start = -1, end = -1, count = -1;
};
struct News {                                     // each once
  std::vector<std::pair<std::string, Hit>> hits;  // by player; late ones have his newest score and combo
  std::vector<GlobalMessage> told;
  std::vector<std::pair<std::string, CoinSync>> coins;
};

struct PingConfig {  // ms
  int interval = 1500, high_latency_threshold = 150, other_high_latency_threshold = 150;
  void Json(JsonFields& f) {
    f("interval", interval)("high_latency_threshold", high_latency_threshold);
    f("other_high_latency_threshold", other_high_latency_threshold);
  }
};

// Turns hits into datagrams and back: batches, numbers, repeats. Knows no socket and no clock: times are ms by the
// server's clock. The players of the local server have one each.
class HitStream {
 public:
  // One on one, its server hands the hits of either player on under any name.
  HitStream(std::string token, std::string player, bool one_on_one, PingConfig pings = {});
  HitStream(HitStream&&) noexcept;
  ~HitStream();

  void Add(const Hit& hit);  // a judged note takes the place of its pending touch
  void Add(const ActionEvent& event);
  void Add(const CoinSync& coins);
  void Add(const PlayMark& mark);
  std::optional<std::string> Next(double now);         // what is due; call until there is none
  void Accept(std::string_view datagram, double now);  // a foreign or unreadable one is ignored
  News Take();

  bool Answered() const;                                   // by the server
  int Patience() const;                                    // ms; it wants no later hit to have an effect
  bool Slow(const std::string& player, double now) const;  // false before the first report
  platform::Json Report() const;                           // for the log: how late hits came, how long pings took

 private:
  struct State;
  std::unique_ptr<State> state_;
};

struct UdpServer {
  std::string ip;
  int port = 0;
  void Json(JsonFields& f) { f("ip", ip)("port", port); }
};
// Round trips in ms by address, five each. Always ends; one that got no answer has the limit;
// below 1 it is the usual one.
Task<std::map<std::string, std::vector<int>>> PingServers(std::vector<UdpServer> servers, int limit_ms);

class PlayLink {
 public:
  PlayLink(const UdpServer& server, std::string token, std::string player, bool one_on_one, const PingConfig& pings);
  Task<> Open(std::stop_token stop = {});  // until the server has answered
  void Send(const auto& what) {
    const std::lock_guard lock(channel_->mutex);
    channel_->stream.Add(what);
  }
  News Take();                                 // since the last frame
  int Patience() const;                        // as above
  bool Slow(const std::string& player) const;  // false before the first report
  void Log() const;                            // how good the line was; at the end

 private:
  struct Channel {  // shared with the network thread
    explicit Channel(HitStream hits) : stream(std::move(hits)) {}
    std::mutex mutex;
    HitStream stream;
    std::unique_ptr<UdpSocket> socket;
  };
  static void Run(const std::weak_ptr<Channel>& weak);

  std::shared_ptr<Channel> channel_;
  const UdpServer server_;
  const std::string token_;
};

}  // namespace game
