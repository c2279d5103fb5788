#include "devserver/datagrams.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <string_view>

#include "devserver/listener.h"
#include "devserver/rooms.h"
#include "platform/run/time.h"
#include "realtime/datagram.h"

namespace game::devserver {
namespace {

enum Type { kAlive = 0, kPing = 2 };
enum Tag { kNumber = 1, kToken = 2, kType = 4, kTime = 5, kParameters = 6, kPlayer = 10 };

// The largest datagram, repeats, ms between batches, ms until a hit is too old, ms between signs of life, ms between
// bursts of pings, pings in each, batches acknowledged at once.
constexpr int kParameterValues[] = {548, 1, 10, 300, 100, 5000, 5, 30};

struct Relays {
  std::map<std::string, std::map<std::string, int>> ports;  // by token and player
};

uint64_t TakeNumber(std::string_view& from) {
  uint64_t number = 0;
  for (int shift = 0; !from.empty() && shift < 64; shift += 7) {
    const auto byte = static_cast<uint8_t>(from.front());
    from.remove_prefix(1);
    number |= uint64_t(byte & 127) << shift;
    if (byte < 128) break;
  }
  return number;
}

// What the server must know of a packet; all else it passes on unread.
struct Packet {
  explicit Packet(std::string_view from) {
    while (!from.empty()) {
      const uint64_t key = TakeNumber(from), value = TakeNumber(from);
      if (key % 8 == 0 && key / 8 == kType) type = static_cast<int>(value);
      if (key % 8 != 2) continue;  // all others are numbers
      const std::string_view text = from.substr(0, value);
      from.remove_prefix(text.size());
      if (key / 8 == kToken) token = text;
      if (key / 8 == kPlayer) player = text;
    }
  }
  int type = 0;
  std::string token, player;
};

std::string Number(uint64_t number) {
  std::string text;
  for (; number > 127; number /= 128) text += static_cast<char>(number % 128 + 128);
  return text + static_cast<char>(number);
}
std::string NumberField(int tag, uint64_t number) { return Number(uint64_t(tag) * 8) + Number(number); }
std::string TextField(int tag, const std::string& text) {
  return Number(uint64_t(tag) * 8 + 2) + Number(text.size()) + text;
}

std::string Alive(const Packet& asked, bool first) {
  std::string alive =
      TextField(kToken, asked.token) + NumberField(kTime, static_cast<uint64_t>(platform::UnixTimeMs()));
  std::string parameters;
  for (int i = 0; i < 8; ++i) parameters += NumberField(i + 1, static_cast<uint64_t>(kParameterValues[i]));
  if (first) alive += TextField(kParameters, parameters);
  return alive + TextField(kPlayer, asked.player);
}

// To all who play together with its sender.
void PassOn(Server& server, std::string_view datagram) {
  const Packet packet(datagram);
  const auto& all = server.Common().Of<Relays>().ports;
  const auto together = all.find(packet.token);
  if (together == all.end() || packet.type == kAlive) return;
  for (const auto& [player, port] : together->second)
    if (player != packet.player) server.Live().SendDatagram(port, std::string(datagram));
}

// What a player does concerns the rules of his room.
void HearActions(Server& server, const Packet& packet, const Datagram& told) {
  const auto& all = server.Common().Of<Rooms>().all;
  const auto room = std::ranges::find(all, packet.token, [](const auto& entry) { return entry.second->utoken; });
  if (room == all.end() || (!room->second->kind.acts && !Referee::Judges(*room->second))) return;
  const std::shared_ptr<Room> there = room->second;
  if (Referee::Judges(*there)) there->referee.Hear(*there, packet.player, told);
  if (!there->kind.acts) return;
  for (const Batch& batch : told.batches)
    for (const ActionEvent& event : batch.events)
      if (there->acted.emplace(packet.player, event.id).second) there->kind.acts(*there, packet.player, event);
}

const Datagrams relay([](Server& server, int from, std::string_view datagram) {
  const Packet packet(datagram);
  if (packet.type == kPing) return server.Live().SendDatagram(from, std::string(datagram));
  auto& all = server.Common().Of<Relays>().ports;
  const auto together = all.find(packet.token);
  if (together == all.end()) return;
  int& port = together->second[packet.player];
  const bool first = std::exchange(port, from) != from;
  if (packet.type == kAlive) return server.Live().SendDatagram(from, Alive(packet, first));
  const auto told = ReadDatagram(datagram);  // as those who play together read it
  if (!told || told->type == Datagram::KeepAlive || !told->global.empty()) return;  // those words are the server's own
  PassOn(server, datagram);
  HearActions(server, packet, *told);
});

}  // namespace

void OpenRelay(Server& server, const std::string& token) { server.Common().Of<Relays>().ports[token].clear(); }
void Relay(Server& server, std::string_view datagram) { PassOn(server, datagram); }
void CloseRelay(Server& server, const std::string& token) { server.Common().Of<Relays>().ports.erase(token); }

}  // namespace game::devserver
