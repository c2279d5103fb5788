#pragma once
// All who are in a room, beside each other: where they prepare, and while they load.
//
//   Seats* seats = Open<Seats>(ui("seats"));
//   room->Players.Subscribe(this, [this](const auto&) { seats->Show(*room); });

#include "online/player_spot.h"
#include "online/room.h"

namespace game {

class Seats : public View {
 public:
  void Show(const Room& room);                      // from two to nine; free ones, too. Bars while they load
  PlayerSpot* Of(const std::string& player) const;  // none: he has no seat

 private:
  struct Seat {
    PlayerSpot* spot;
    Image track, bar;
    std::string player;
  };
  void Make(size_t count);
  std::vector<Seat> seats_;
};

// Whether the host may begin, and for whom he waits.
bool CanStart(const Room& room);
std::string WaitLine(const Room& room);

}  // namespace game
