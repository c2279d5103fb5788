#include <algorithm>
#include <deque>
#include <numeric>
#include <set>

#include "playroom/core/note.h"
#include "realtime/datagram.h"

namespace game {
namespace {

constexpr int kMostCombo = 1'000'000;
// What must arrive leaves twice at once, and again when the line has had time to recover.
constexpr double kWorstLag = 60'000;            // ms; who is later has a wrong clock
constexpr double kRepeats[] = {0, 0, 60, 120};  // ms

bool Sound(const Hit& hit) {
  const bool judged = hit.kind == Hit::Judged;
  return (judged || hit.kind == Hit::Touch) && hit.lane >= GameDetailKeyType::First &&
         hit.lane <= GameDetailKeyType::Forth &&
         (!judged || (hit.result >= InnerHitResult::Miss && hit.result <= InnerHitResult::Perfect)) && hit.check >= 0 &&
         hit.role >= 0 && hit.role < 16 && hit.combo >= 0 && hit.combo < kMostCombo && hit.effect >= 0 &&
         hit.effect <= int(EffectNodeType::Cheese);
}

// Nothing the server says may stop the datagrams, or make them leave without a pause.
PlayPace Sensible(const PlayPace& pace) {
  const PlayPace usual;
  const auto at_least_1 = [](int value, int otherwise) { return value < 1 ? otherwise : value; };
  return {.mtu = at_least_1(pace.mtu, usual.mtu),
          .redundancy = pace.redundancy,
          .min_duration = at_least_1(pace.min_duration, usual.min_duration),
          .expire_threshold = at_least_1(pace.expire_threshold, usual.expire_threshold),
          .heartbeat = at_least_1(pace.heartbeat, usual.heartbeat),
          .ping_interval = at_least_1(pace.ping_interval, usual.ping_interval),
          .ping_batch = at_least_1(pace.ping_batch, usual.ping_batch),
          .ack_number = std::max(pace.ack_number, 0)};
}

// In steps of 10 ms, away from zero below it, up to 200 on each side.
int LagBin(int lag) {
  const int bin = lag >= 0 ? lag / 10 * 10 : -(-lag + 9) / 10 * 10;
  return std::clamp(bin, -200, 200);
}

struct Peer {
  std::set<int> batches, coins;  // received
  float score = 0;               // of the newest batch
  int combo = 0;
  std::vector<int> lags;  // ms that each hit was under way
  int link_number = 0;    // of the latest report
  LinkReport link;
  double link_at = 0;
};

}  // namespace

struct HitStream::State {
  const std::string token, player;
  const bool one_on_one;
  const PingConfig pings;

  PlayPace pace;
  bool answered = false;
  double now = 0;
  std::deque<Batch> pending;  // the last one grows until it leaves
  double pending_since = 0, left = 0;
  std::optional<Batch> latest;
  std::multimap<double, Datagram> due;
  int datagrams = 0, batches = 0, coins = 0;
  double next_alive = 0, next_ping = 0;

  std::map<int, double> pinged;  // when, by number
  bool echoed = false;           // a server that never does tells nothing about the line
  std::vector<int> round_trips;
  std::map<std::string, Peer> peers;
  std::set<int> told;
  News news;

  Peer& PeerOf(const std::string& id) { return peers[one_on_one ? "" : id]; }
  Batch& Add(Batch batch) {
    if (pending.empty()) pending_since = now;
    return pending.emplace_back(std::move(batch));
  }
  Batch& Open() { return pending.empty() || !pending.back().marks.empty() ? Add({}) : pending.back(); }
  Datagram Begin(Datagram::Type type) const { return {.token = token, .player = player, .type = type}; }
  void Repeat(const Datagram& datagram) {
    for (const double later : kRepeats) due.emplace(now + later, datagram);
  }

  void SendAlive() {
    Datagram alive = Begin(Datagram::KeepAlive);
    alive.pace = pace;
    Alive& stats = alive.alive.emplace();
    for (const auto& [id, peer] : peers) {
      Acknowledged known{.player = id, .total = static_cast<int>(peer.batches.size()), .delay = MeanLag(peer)};
      for (auto batch = peer.batches.rbegin();
           batch != peer.batches.rend() && std::ssize(known.latest) < pace.ack_number; ++batch)
        known.latest.insert(known.latest.begin(), *batch);
      if (one_on_one) stats.rival = std::move(known);
      else stats.players.push_back(std::move(known));
    }
    std::vector<int> answered = Recent();
    stats.ping_loss = static_cast<int>(std::erase(answered, pings.high_latency_threshold));
    stats.ping = answered.empty() && stats.ping_loss > 0 ? -1 : Mean(answered);
    due.emplace(now, std::move(alive));
  }
  void Tick(double time) {
    if (now == 0) pending_since = time;  // what was added before the first call has waited since then
    now = time;
  }
  int MeanLag(const Peer& peer) const {
    const size_t count = std::min(peer.lags.size(), static_cast<size_t>(pace.ack_number));
    return Mean({peer.lags.end() - static_cast<ptrdiff_t>(count), peer.lags.end()});
  }
  static int Mean(const std::vector<int>& values) {
    return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0) / static_cast<int>(values.size());
  }

  // The batch before goes along, as long as both fit into one datagram.
  void SendBatch() {
    Batch batch = std::move(pending.front());
    pending.pop_front();
    batch.id = ++batches;
    Datagram hits = Begin(Datagram::Hits);
    hits.send_delay = static_cast<int>(now - pending_since);
    hits.batches.push_back(batch);
    if (latest && pace.redundancy > 0) {
      hits.batches.insert(hits.batches.begin(), *latest);
      if (std::ssize(WriteDatagram(hits)) > pace.mtu) hits.batches.erase(hits.batches.begin());
    }
    latest = std::move(batch);
    Repeat(hits);
    left = now;
  }

  // Lost and late pings count as the first that is too slow.
  void PingIfDue() {
    std::erase_if(pinged, [&](const auto& ping) {
      const bool lost = now - ping.second > pings.high_latency_threshold;
      if (lost) TakePing(pings.high_latency_threshold);
      return lost;
    });
    if (!answered || now < next_ping) return;
    next_ping = now + std::max(pings.interval, 100);
    due.emplace(now, Begin(Datagram::Ping));
  }
  void TakePing(int round_trip) {
    round_trips.push_back(round_trip);
    Datagram link = Begin(Datagram::Net);
    link.link = {.slow = OwnSlow(), .ping = round_trip};
    due.emplace(now, link);
    due.emplace(now, link);
  }
  std::vector<int> Recent() const {
    return {round_trips.end() - std::min<ptrdiff_t>(3, std::ssize(round_trips)), round_trips.end()};
  }
  bool OwnSlow() const { return echoed && Mean(Recent()) >= pings.high_latency_threshold; }

  void Accept(const Batch& batch, Peer& peer, const Datagram& from) {
    if (batch.id == 0 || peer.batches.contains(batch.id)) return;
    const bool late = !peer.batches.empty() && batch.id < *peer.batches.rbegin();
    peer.batches.insert(batch.id);
    for (Hit hit : batch.hits) {
      if (!Sound(hit)) continue;
      if (late) {
        hit.score = peer.score;
        hit.combo = peer.combo;
      }
      peer.score = hit.score;
      peer.combo = hit.combo;
      const double lag = now - static_cast<double>(from.ts) + from.send_delay;
      peer.lags.push_back(static_cast<int>(std::clamp(lag, -kWorstLag, kWorstLag)));
      news.hits.emplace_back(from.player, hit);
    }
  }

  void Accept(const Datagram& from) {
    if (from.type == Datagram::Ping) {
      echoed = true;  // also too late: then it has been counted as the slowest
      if (const auto ping = pinged.extract(from.number)) TakePing(static_cast<int>(now - ping.mapped()));
      return;
    }
    if (from.type == Datagram::KeepAlive) {  // its server may leave the token out
      if (!std::exchange(answered, true) && from.pace) pace = Sensible(*from.pace);
      return;
    }
    if (from.token != token) return;
    for (const GlobalMessage& message : from.global)
      if (told.insert(message.id).second) news.told.push_back(message);
    if (from.player == player && !one_on_one) return;
    Peer& peer = PeerOf(from.player);
    for (const Batch& batch : from.batches) Accept(batch, peer, from);
    if (from.coins && peer.coins.insert(from.coins->id).second) news.coins.emplace_back(from.player, from.coins->coins);
    if (from.link && from.number > peer.link_number) {
      peer.link_number = from.number;
      peer.link = *from.link;
      peer.link_at = now;
    }
  }
};

HitStream::HitStream(std::string token, std::string player, bool one_on_one, PingConfig pings)
    : state_(new State{
          .token = std::move(token), .player = std::move(player), .one_on_one = one_on_one, .pings = pings}) {}
HitStream::HitStream(HitStream&&) noexcept = default;
HitStream::~HitStream() = default;

void HitStream::Add(const Hit& hit) {
  Batch& batch = state_->Open();
  if (batch.hits.empty()) state_->pending_since = state_->now;
  const auto touch = std::ranges::find_if(batch.hits.rbegin(), batch.hits.rend(), [&](const Hit& pending) {
    return pending.kind == Hit::Touch && pending.at == hit.at && pending.lane == hit.lane;
  });
  if (hit.kind == Hit::Judged && touch != batch.hits.rend()) *touch = hit;
  else batch.hits.push_back(hit);
  if (hit.kind != Hit::Touch) return;
  batch.hits.back().result = {};  // it has none
  batch.hits.back().phase_score = 0;
}

void HitStream::Add(const ActionEvent& event) { state_->Open().events.push_back(event); }

void HitStream::Add(const CoinSync& coins) {
  Datagram datagram = state_->Begin(Datagram::Coins);
  datagram.coins = {.id = ++state_->coins, .coins = coins};
  state_->Repeat(datagram);
}

// A play begins with an empty datagram, which opens the way for those of the others.
void HitStream::Add(const PlayMark& mark) {
  if (mark.kind == PlayMark::Begun) state_->due.emplace(state_->now, state_->Begin(Datagram::Hits));
  else state_->Add({.marks = {mark}});
}

std::optional<std::string> HitStream::Next(double now) {
  State& s = *state_;
  s.Tick(now);
  if (now >= s.next_alive) {
    s.next_alive = now + s.pace.heartbeat;
    s.SendAlive();
  }
  s.PingIfDue();
  if (!s.pending.empty() && now - s.left >= s.pace.min_duration) s.SendBatch();
  if (s.due.empty() || s.due.begin()->first > now) return {};
  Datagram datagram = std::move(s.due.extract(s.due.begin()).mapped());
  datagram.number = ++s.datagrams;
  datagram.ts = static_cast<int64_t>(now);
  if (datagram.type == Datagram::Ping) s.pinged[datagram.number] = now;
  return WriteDatagram(datagram);
}

void HitStream::Accept(std::string_view bytes, double now) {
  state_->Tick(now);
  if (const auto datagram = ReadDatagram(bytes)) state_->Accept(*datagram);
}

News HitStream::Take() { return std::exchange(state_->news, {}); }
bool HitStream::Answered() const { return state_->answered; }
int HitStream::Patience() const { return state_->pace.expire_threshold; }

// Whoever stays silent for longer than his reports take is slow, too.
bool HitStream::Slow(const std::string& player, double now) const {
  if (player == state_->player) return state_->OwnSlow();
  const auto found = state_->peers.find(state_->one_on_one ? "" : player);
  if (found == state_->peers.end() || found->second.link_number == 0) return false;
  const PingConfig& pings = state_->pings;
  const int own_ping = state_->round_trips.empty() ? 0 : state_->round_trips.back();
  const double silence = now - found->second.link_at - own_ping;
  return found->second.link.slow || silence > pings.other_high_latency_threshold + pings.interval;
}

platform::Json HitStream::Report() const {
  using platform::Json;
  Json lags{Json::Object{}};
  for (const auto& [id, peer] : state_->peers) {
    std::map<int, int> bins;
    for (const int lag : peer.lags) ++bins[LagBin(lag)];
    if (state_->one_on_one) lags = WriteJson(bins);
    else lags.Set(id, Json::Object{{"LagDict", WriteJson(bins)}, {"LagHistoryList", WriteJson(peer.lags)}});
  }
  return Json::Object{{state_->one_on_one ? "lag" : "lagDict", lags}, {"pings", WriteJson(state_->round_trips)}};
}

}  // namespace game
