#pragma once
// What the server knows of a player, by request.Mine<Player>().

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "platform/data/json.h"

namespace game::devserver {

// Keeps popups, leaderboards and the daily free song hidden until they are built.
constexpr bool kSHMS = true;

struct Player {
  int diamonds = 300, tickets = 0;
  int plays = 0;
  std::set<std::string> unlocked;  // ids of songs
  struct Best {
    int progress = 0, score = 0;
  };
  std::map<std::string, Best> best;              // by sid; progress in percent
  std::map<std::string, int64_t> favorites;      // since when, by sid
  int chapter = kSHMS ? 10001 : 1, section = 1;  // the adventure's next section
  std::map<std::string, platform::Json> chosen;  // "bf", "gf", "revive", "arrow", "click_effect" of the profile
};

}  // namespace game::devserver
