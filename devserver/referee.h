#pragma once
// Where several people sing, all see the same: the server says who has how many points of a phase, and how far the guests
// have grown.

#include <map>
#include <string>

#include "realtime/datagram.h"

namespace game::devserver {

struct Room;

class Referee {
 public:
  static bool Judges(const Room& room);  // else each client does it for himself
  void Hear(Room& room, const std::string& player, const Datagram& datagram);

 private:
  std::map<int, std::map<std::string, int>> points_;  // by phase and player
  std::map<std::string, int> combos_;
  int level_ = 0;
};

}  // namespace game::devserver
