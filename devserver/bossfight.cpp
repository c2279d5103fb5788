// Three players against the computer's boss. Seats that nobody has taken go to recorded players.

#include <algorithm>
#include <random>

#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/rooms.h"

namespace game::devserver {
namespace {

void Cast(Room& room) {
  static std::mt19937 dice{7};
  const std::string sid = SongFor(room.rank);
  const Request host = room.seats[0].who;
  while (room.seats.size() < room.kind.seats) {
    Seat& mate = *room.Sit(BotUser(host, kBots[room.seats.size()]), nullptr);
    mate.process = room.id + "-" + std::to_string(room.battle) + "-" + std::to_string(room.seats.size());
    const Performance made = Sing(sid, PlayType::Bf, 0.8, dice);
    room.server.Common().Of<SeatedSingers>().all[mate.process] = made;
    mate.will = Json::Object{
        {"score", static_cast<int>(ScoreOf(ChartOf(sid, PlayType::Boss), PlayType::Bf, made).score + 0.5f)}};
  }
  int position = 0;
  for (Seat& seat : room.seats) {
    seat.stage = platform::WriteJson(StageOf(host, sid));
    seat.stage.Set("play_type", 1);
    seat.position = position++;
    seat.progress = seat.bot ? 100 : 0;
    seat.result = {};
  }
}
Json Begins(const Room& room) {
  const bool live = std::ranges::count(room.seats, false, &Seat::bot) > 1;
  return Json::Object{{"udp_server", live ? SocketInfo(room.server)["udp_server"] : Json()},
                      {"win_conditions", Json::Array{Json::Object{{"type", 2}, {"value", 1000}}}}};
}
Json Ends(const Room& room, const Seat&) {
  Json scores = Json::Array{};
  for (const Seat& seat : room.seats) {
    Json made = seat.bot ? seat.will : seat.result;
    scores.Add(made.IsObject() ? made.Set("player_id", seat.Id()) : Json(Json::Object{{"player_id", seat.Id()}}));
  }
  return Json::Object{
      {"scores", scores},
      {"result", 1},
      {"rewards", Json::Array{Json::Object{{"type", 1}, {"diamond", 20}},
                              Json::Object{{"type", 2}, {"reward", Json::Object{{"type", 1}, {"quantity", 5}}}}}}};
}
const RoomKind kBossFight{"bossfight", 3, 1, "boss_fight", Cast, Begins, Ends};

}  // namespace
}  // namespace game::devserver
