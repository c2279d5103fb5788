#pragma once
// The two screens of rooms, for any mode: all who are there, beside each other, and what the mode adds.
//
//   Seats* seats = Open<Seats>(ui("seats"));
//   room->Players.Subscribe(this, [this](const auto&) { seats->Show(*room); });
//
//   const RoomPanel kWeek{AppLocation::VSBossFight, "boss_fight_home", ShowWeek};  // in the file of its mode

#include "battle/player_card.h"
#include "online/room.h"

namespace game {

class Seats : public View {
 public:
  void Show(Room& room);                            // from two to nine; free ones, too. Bars while they load
  void ComeIn();                                    // from both sides of the screen
  PlayerCard* Of(const std::string& player) const;  // none: he has no seat

 private:
  struct Seat;
  void Frame() override;
  void Fill(Seat& seat, const RoomPlayer* player);
  Ref<Room> room_;
  Vec2 screen_ = CanvasSize();  // for which they were placed
  std::vector<Seat*> seats_;
};

bool CanStart(const Room& room);         // enough are there, and all are ready
std::string WaitLine(const Room& room);  // for whom the host waits

// What a mode shows in its rooms. Both screens have the places "above" and "below" the seats; the first one also "behind"
// and "before" them.
struct RoomPanel : Registered<RoomPanel, AppLocation> {
  const char* page;                                        // of the first one, in traces
  void (*prepare)(Object screen, Room& room) = nullptr;    // where all prepare
  void (*loading)(Object screen, Room& room) = nullptr;    // once it is known what they will sing
  void (*behind)(Object place, bool loading) = nullptr;    // the picture behind both
  void (*searching)(Object screen, Room& room) = nullptr;  // on the second one, until others are found
};
void GiveRoom(Object screen);  // the seats get what the panel's parts leave

}  // namespace game
