#pragma once
// The datagrams of live plays, as protocol buffers. Each record names its tags once, for writing and reading.

#include <cmath>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "realtime/play_link.h"

namespace game {

// Visits the fields of a record, in one of two directions. What equals 0 or nothing is not written, and a missing field
// reads so.
class Wire {
 public:
  Wire() = default;
  explicit Wire(std::string_view from);  // throws std::invalid_argument
  std::string text;                      // what was written

  template <class T>
  void operator()(int tag, T& field) {
    if (!reading_) return Put(tag, field);
    field = T();
    for (const Found& found : found_)
      if (found.tag == tag) Take(found, field);
  }

 private:
  struct Found {
    int tag = 0;
    uint64_t number = 0;
    std::string_view bytes;
  };
  void PutNumber(uint64_t number);
  void Put(int tag, std::string_view bytes) {
    PutNumber(uint64_t(tag) << 3 | 2), PutNumber(bytes.size());
    text += bytes;
  }
  template <class T>
  static std::string Written(const T& record) {
    Wire inner;
    Fields(inner, const_cast<T&>(record));
    return std::move(inner.text);
  }

  template <class T>
  void Put(int tag, const T& field) {
    if constexpr (std::is_same_v<T, std::string>) {
      if (!field.empty()) Put(tag, std::string_view(field));
    } else if constexpr (std::is_floating_point_v<T>) {
      Put(tag, static_cast<int>(std::lround(field)));
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {  // a negative one takes ten bytes
      if (field != T()) PutNumber(uint64_t(tag) << 3), PutNumber(static_cast<uint64_t>(static_cast<int64_t>(field)));
    } else {
      Put(tag, std::string_view(Written(field)));
    }
  }
  template <class T>
  void Put(int tag, const std::optional<T>& field) {
    if (field) Put(tag, *field);
  }
  template <class T>
  void Put(int tag, const std::vector<T>& list) {
    for (const T& item : list) Put(tag, item);
  }
  void Put(int tag, const std::vector<int>& packed);
  void Put(int tag, const std::map<std::string, int>& scores);

  template <class T>
  void Take(const Found& found, T& field) {
    if constexpr (std::is_same_v<T, std::string>) field = found.bytes;
    else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
      field = static_cast<T>(static_cast<int64_t>(found.number));
    else {
      Wire inner(found.bytes);
      Fields(inner, field);
    }
  }
  template <class T>
  void Take(const Found& found, std::optional<T>& field) {
    Take(found, field.emplace());
  }
  template <class T>
  void Take(const Found& found, std::vector<T>& list) {
    Take(found, list.emplace_back());
  }
  void Take(const Found& found, std::vector<int>& packed);
  void Take(const Found& found, std::map<std::string, int>& scores);

  bool reading_ = false;
  std::vector<Found> found_;
};

// How often datagrams leave, and how much they repeat. The server may choose.
struct PlayPace {
  int mtu = 548, redundancy = 1, min_duration = 10, expire_threshold = 300, heartbeat = 100, ping_interval = 5000,
      ping_batch = 5, ack_number = 30;  // times in ms
};
struct Acknowledged {  // of one player's batches
  std::string player;
  int total = 0, delay = 0;
  std::vector<int> latest;
};
struct Alive {
  Acknowledged rival;  // in a duel
  int ping = 0, ping_loss = 0;
  std::vector<Acknowledged> players;  // in all else
};
struct Batch {  // of what a player did
  int id = 0;
  std::vector<Hit> hits;
  std::vector<ActionEvent> events;
  std::vector<PlayMark> marks;
};
struct NumberedCoins {
  int id = 0;
  CoinSync coins;
};
struct LinkReport {  // the state of a player's line
  int slow = 0, ping = 0;
};

struct Datagram {
  enum Type : int { KeepAlive, Hits, Ping, Score, Coins, Global, Net };
  int number = 0;
  std::string token, player;
  Type type{};
  int64_t ts = 0;
  int send_delay = 0;  // of the oldest hit, ms
  std::optional<PlayPace> pace;
  std::optional<Alive> alive;
  std::vector<Batch> batches;
  std::optional<NumberedCoins> coins;
  std::vector<GlobalMessage> global;
  std::optional<LinkReport> link;
};

std::string WriteDatagram(const Datagram& datagram);
std::optional<Datagram> ReadDatagram(std::string_view bytes);  // none when it is malformed

}  // namespace game
