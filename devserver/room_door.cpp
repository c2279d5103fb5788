// Who opens a room, comes to one or goes.

#include <algorithm>

#include "devserver/people.h"
#include "devserver/rooms.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

constexpr int kPingLimit = 200;  // ms
constexpr double kComes = 20;    // s, for who has been let in

// Who searches hears of his room only when the search has begun.
Json Welcome(const Request& request, const Room& room, const Seat& to) {
  const Json socket = SocketInfo(room.server, room.matched ? "?duel=" + room.id : "");
  if (!room.kind.role) return Json::Object{{"room", room.Picture(to)}, {"socket_info", socket}};
  Json reply = room.kind.about ? room.kind.about(request) : Json::Object{};
  return reply.Set("room", room.matched ? Json() : room.Picture(to))
      .Set("ws_url", socket["ws_url"])
      .Set("udp_servers", Json::Array{socket["udp_server"]})
      .Set("udp_timeout", kPingLimit)
      .Set("sync_timeout", socket["sync_timeout"]);
}

// Where others wait for the same.
Room* SearchLike(const Request& request, const RoomKind& kind) {
  for (const auto& [id, room] : request.Common<Rooms>().all)
    if (&room->kind == &kind && room->matched && !room->playing && room->seats.size() < kind.seats &&
        room->created["period_id"] == request.body["period_id"])
      return room.get();
  return nullptr;
}

Reply Create(const Request& request, const RoomKind& kind) {
  request.Common<Rooms>().Free(request);
  const bool matched = request.path.ends_with("/match");
  if (Room* others = matched ? SearchLike(request, kind) : nullptr)
    return Ok(Welcome(request, *others, *others->Sit(UserOf(request), &request)));
  Room& room = request.Common<Rooms>().Open(*request.server, kind.key);
  room.matched = matched;
  if (kind.role) room.rank = RankOf(request).Rank;  // the others fit the host
  else room.decors = RoomDecorsOf(request);
  room.created = request.body;
  return Ok(Welcome(request, room, *room.Sit(UserOf(request), &request)));
}

Reply Join(const Request& request, const RoomKind& kind) {
  const Json& code = request.body[request.body["token"].IsNull() ? "room_id" : "token"];
  const auto room = request.Common<Rooms>().Find(code.String());
  if (!room || room->duel || &room->kind != &kind) return Refuse(6, "There is no such room.");
  if (room->playing) return Refuse(44, "They are playing.");
  if (Seat* own = room->Of(request.account); own && own->socket.expired()) {  // the reply was lost, or his game ended
    own->user = UserOf(request);
    Enter(*own, room->battle);
    return Ok(Welcome(request, *room, *own));
  }
  const auto guest = [&] {
    return std::ranges::find_if(room->seats, [](const Seat& seat) { return seat.bot && !seat.host; });
  };
  if (room->seats.size() >= room->Seats() && guest() == room->seats.end()) return Refuse(43, "The room is full.");
  request.Common<Rooms>().Free(request);
  if (!request.Common<Rooms>().Find(room->id)) return Refuse(6, "There is no such room.");  // it was his own
  if (const auto bot = guest(); bot != room->seats.end()) {                                 // bots make room
    const Seat gone = *bot;
    room->seats.erase(bot);
    room->Tell(PlayerExit, gone);
  }
  Later(*room, kComes, [auid = request.account](Room& there) {  // he never heard of it, and doesn't ask again
    const Seat* seat = there.Of(auid);
    if (seat && seat->online == Seat::Here && seat->socket.expired()) there.Leave(auid, PlayerExit_Timeout);
  });
  return Ok(Welcome(request, *room, *room->Sit(UserOf(request), &request)));
}

Reply Quit(const Request& request, const RoomKind&) {
  if (const auto room = request.Common<Rooms>().Find(request.body["room_id"].String()))
    room->Leave(request.account, PlayerExit);
  return Ok();
}

// ".../bossfight/create"
const Route rooms("POST", "/korvandel/battle/*", [](const Request& request) {
  const size_t begin = std::string_view("/korvandel/battle/").size(), slash = request.path.find('/', begin);
  const RoomKind* kind = RoomKind::Find(request.path.substr(begin, slash - begin));
  const std::string what = slash == std::string::npos ? "" : request.path.substr(slash + 1);
  if (!kind) return NotFound();
  if (what == "quit") return Quit(request, *kind);
  if (kind->open && !kind->open(request)) return Refuse(6, "This is closed for now.");
  if (what == "create" || what == "match") return Create(request, *kind);
  return what == "join" ? Join(request, *kind) : NotFound();
});

}  // namespace
}  // namespace game::devserver
