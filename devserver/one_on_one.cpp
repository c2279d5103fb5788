// Two against each other, in a room of their own, a duel or a ranked match.

#include <algorithm>

#include "devserver/called_gods.h"
#include "devserver/coins.h"
#include "devserver/rooms.h"
#include "devserver/songs.h"

namespace game::devserver {
namespace {

// Two play the same song, each his side of it.
void CastDuel(Room& room) {
  auto& seats = room.seats;
  const std::string sid = SongFor(room.rank);
  const Seat& person = *std::ranges::find(seats, false, &Seat::bot);
  for (Seat& seat : seats) {
    seat.progress = 0;
    seat.place = 2;
    seat.result = {};
    seat.stage = platform::WriteJson(StageOf(seat.bot ? person.who : seat.who, sid));
    seat.stage.Set("play_type", &seat == &seats[0] ? 1 : 2);
  }
  if (SlaysGod(room)) BringRounds(room);
}
Json BeginDuel(const Room& room, const Seat&) {
  return Json::Object{{"udp_server", SocketInfo(room.server)["udp_server"]},
                      {"ping_config", Json::Object{{"ip", "127.0.0.1"},
                                                   {"interval", 1500},
                                                   {"high_latency_threshold", 300},
                                                   {"other_high_latency_threshold", 2000}}},
                      {"is_centralized", false}};
}
const RoomKind kTwo{"room",    AppLocation::VSPrivateRoom,
                    2,         2,
                    nullptr,   CastDuel,
                    BeginDuel, [](Room&, Seat&) { return Json(Json::Object{}); }};

}  // namespace
}  // namespace game::devserver
