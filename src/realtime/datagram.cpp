#include "realtime/datagram.h"

#include <stdexcept>

namespace game {
namespace {

uint64_t TakeNumber(std::string_view& from) {
  uint64_t number = 0;
  for (int shift = 0; shift < 64 && !from.empty(); shift += 7) {
    const auto byte = static_cast<uint8_t>(from.front());
    from.remove_prefix(1);
    number |= uint64_t(byte & 0x7F) << shift;
    if (byte < 0x80) return number;
  }
  throw std::invalid_argument("a number without an end");
}

std::string_view TakeBytes(std::string_view& from, uint64_t size) {
  if (size > from.size()) throw std::invalid_argument("a field beyond the end");
  const std::string_view bytes = from.substr(0, size);
  from.remove_prefix(size);
  return bytes;
}

}  // namespace

struct Levels {
  std::vector<int> levels;
};
struct Score {
  std::string player;
  int score = 0;
};

// A kind of something is an unsigned number of 32 bits.
static void Kind(Wire& w, int tag, int& field) {
  auto kind = static_cast<uint32_t>(field);
  w(tag, kind);
  field = static_cast<int>(kind);
}

static void Fields(Wire& w, Levels& npc) { w(1, npc.levels); }
static void Fields(Wire& w, Score& s) { w(1, s.player), w(2, s.score); }
static void Fields(Wire& w, PlayPace& p) {
  w(1, p.mtu), w(2, p.redundancy), w(3, p.min_duration), w(4, p.expire_threshold), w(5, p.heartbeat);
  w(6, p.ping_interval), w(7, p.ping_batch), w(8, p.ack_number);
}
static void Fields(Wire& w, Acknowledged& a) { w(1, a.player), w(2, a.total), w(3, a.delay), w(4, a.latest); }
static void Fields(Wire& w, Alive& a) {
  w(1, a.rival.total), w(2, a.rival.latest), w(3, a.ping), w(4, a.ping_loss), w(5, a.rival.delay), w(6, a.players);
}
static void Fields(Wire& w, Hit& h) {
  w(1, h.kind), w(2, h.lane), w(3, h.ts), w(4, h.at), w(5, h.check), w(6, h.result), w(7, h.score), w(8, h.role);
  w(9, h.combo), w(10, h.effect), w(11, h.phase_score);
}
static void Fields(Wire& w, ActionEvent& e) { w(1, e.id), w(2, e.ts), Kind(w, 3, e.type), Kind(w, 4, e.cause); }
static void Fields(Wire& w, PlayMark& m) { w(1, m.kind), w(2, m.phase), w(3, m.scores); }
static void Fields(Wire& w, Batch& b) { w(1, b.id), w(2, b.hits), w(3, b.events), w(4, b.marks); }
static void Fields(Wire& w, NumberedCoins& c) {
  w(1, c.id), w(2, c.coins.type), w(3, c.coins.start), w(4, c.coins.end), w(5, c.coins.count);
}
static void Fields(Wire& w, GlobalMessage& m) {
  std::optional<Levels> npc;
  if (!m.npc_levels.empty()) npc = {m.npc_levels};
  w(1, m.id), w(2, m.type), w(3, m.bf_hp), w(4, m.boss_hp), w(5, m.player), Kind(w, 7, m.event_type);
  Kind(w, 8, m.cause), w(9, npc), w(10, m.phase), w(11, m.phase_scores);
  if (npc) m.npc_levels = npc->levels;
}
static void Fields(Wire& w, LinkReport& l) { w(1, l.slow), w(2, l.ping); }
static void Fields(Wire& w, Datagram& d) {
  w(1, d.number), w(2, d.token), w(4, d.type), w(5, d.ts), w(6, d.pace), w(7, d.alive), w(8, d.batches);
  w(9, d.send_delay), w(10, d.player), w(12, d.coins), w(13, d.global), w(14, d.link);
}

Wire::Wire(std::string_view from) : reading_(true) {
  while (!from.empty()) {
    const uint64_t key = TakeNumber(from);
    Found found{.tag = static_cast<int>(key >> 3)};
    switch (key & 7) {
      case 0: found.number = TakeNumber(from); break;
      case 1: TakeBytes(from, 8); break;
      case 2: found.bytes = TakeBytes(from, TakeNumber(from)); break;
      case 5: TakeBytes(from, 4); break;
      default: throw std::invalid_argument("an unknown kind of field");
    }
    found_.push_back(found);
  }
}

void Wire::PutNumber(uint64_t number) {
  for (; number >= 0x80; number >>= 7) text += static_cast<char>(number | 0x80);
  text += static_cast<char>(number);
}

void Wire::Put(int tag, const std::vector<int>& packed) {
  Wire inner;
  for (const int number : packed) inner.PutNumber(static_cast<uint64_t>(int64_t{number}));
  if (!packed.empty()) Put(tag, std::string_view(inner.text));
}
void Wire::Take(const Found& found, std::vector<int>& packed) {
  for (std::string_view rest = found.bytes; !rest.empty();) packed.push_back(static_cast<int>(TakeNumber(rest)));
}

void Wire::Put(int tag, const std::map<std::string, int>& scores) {
  for (const auto& [player, score] : scores) Put(tag, Score{player, score});
}
void Wire::Take(const Found& found, std::map<std::string, int>& scores) {
  Score one;
  Take(found, one);
  scores[one.player] = one.score;
}

std::string WriteDatagram(const Datagram& datagram) {
  Wire wire;
  Fields(wire, const_cast<Datagram&>(datagram));
  return std::move(wire.text);
}

std::optional<Datagram> ReadDatagram(std::string_view bytes) {
  try {
    Wire wire(bytes);
    Datagram datagram;
    Fields(wire, datagram);
    return datagram;
  } catch (const std::invalid_argument&) {
    return {};
  }
}

}  // namespace game
