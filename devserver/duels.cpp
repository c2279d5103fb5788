// A player asks another one for a duel. Of the server's own players the proud ones refuse.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/friends.h"
#include "devserver/home_socket.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/rooms.h"
#include "devserver/summon.h"

namespace game::devserver {
namespace {

constexpr int kAccept = 1, kReject = 2, kBlock = 3;
constexpr double kThinks = 2, kForgotten = 90;  // s until a bot has decided, until nobody waits for an answer any more
constexpr std::string_view kProud[] = {"Gelo", "Halla Beam"};

struct Withdrawn {  // wants no challenges until then
  static constexpr const char* kKept = "withdrawn";
  int64_t until = 0;  // ms
  void Json(JsonFields& f) { f("until", until); }
};

Json Card(const Request& reader, const std::string& id) {
  const auto player = PlayerOf(*reader.server, id);
  return platform::WriteJson(CardOf(reader, id))
      .Set("divinity", player ? player->Mine<Belongings>().counts["divinity"] : 0);
}
std::string Url(const Room& room) { return SocketInfo(room.server, "?duel=" + room.id)["ws_url"].String(); }

Room& Arrange(Server& server) {
  Room& room = server.Common().Of<Rooms>().Open(server);
  room.duel = true;
  server.Live().After(kForgotten, [&server, id = room.id] {
    auto& all = server.Common().Of<Rooms>().all;
    if (const auto found = all.find(id); found != all.end() && !found->second->playing) all.erase(found);
  });
  return room;
}

// The room that this player's challenge has made.
std::shared_ptr<Room> Challenge(Server& server, const std::string& player_id) {
  for (const auto& [id, room] : server.Common().Of<Rooms>().all)
    if (room->duel && !room->ends && !room->playing && !room->seats.empty() && room->seats[0].Id() == player_id)
      return room;
  return nullptr;
}

const Messages challenge("/ws/home", PlayerSendDuelRequest, [](Socket& socket, const Json& message) {
  Server& server = *socket.opened.server;
  const std::string target = message["payload"]["target_id"].String();
  socket.Answer(message, PlayerSendDuelRequest);
  if (const auto old = Challenge(server, PlayerId(socket.opened.account)))
    server.Common().Of<Rooms>().all.erase(old->id);
  const auto whom = PlayerOf(server, target);
  if (whom && whom->Mine<Withdrawn>().until > server.Now())
    return void(Say(server, PlayerId(socket.opened.account), PlayerReceiveDuelCancel, {}));
  Room& room = Arrange(server);
  const std::string challenger = PlayerId(socket.opened.account);
  room.Sit(UserOf(socket.opened), &socket.opened);
  room.begins = [](Room& there) {
    if (there.battle == 1) CountChallenge(there.seats[0].who);
  };
  if (Say(server, target, PlayerReceiveDuelRequest,
          Json::Object{{"source", Card(socket.opened, challenger)}, {"ws_url", Url(room)}}))
    return;
  if (!target.starts_with("bot-")) return void(Say(server, challenger, PlayerReceiveDuelCancel, {}));
  const std::string name = target.substr(4);
  room.Sit(BotUser(socket.opened, name), nullptr);
  const bool proud = std::ranges::find(kProud, name) != std::end(kProud);
  server.Live().After(kThinks, [=, &server, id = room.id, url = Url(room), bot = Card(socket.opened, target)] {
    if (!server.Common().Of<Rooms>().Find(id)) return;  // he has been asked anew
    Say(server, challenger, PlayerReceiveDuelApply,
        Json::Object{{"source", bot}, {"type", proud ? kReject : kAccept}, {"ws_url", url}});
  });
});

const Messages answer("/ws/home", PlayerSendDuelApply, [](Socket& socket, const Json& message) {
  Server& server = *socket.opened.server;
  socket.Answer(message, PlayerSendDuelApply);
  const std::string challenger = message["payload"]["target_id"].String();
  const Json& type = message["payload"]["type"];
  if (type == Json(kBlock)) socket.opened.Mine<Withdrawn>().until = SpanOf(socket.opened).end;
  const auto room = Challenge(server, challenger);
  if (!room) return;
  Say(server, challenger, PlayerReceiveDuelApply,
      Json::Object{
          {"source", Card(socket.opened, PlayerId(socket.opened.account))}, {"type", type}, {"ws_url", Url(*room)}});
  if (type != Json(kAccept)) server.Common().Of<Rooms>().all.erase(room->id);
});

// One of the server's players challenges whoever asks for it.
const Route provoke("POST", "/control/duel", [](const Request& request) {
  Room& room = Arrange(*request.server);
  room.Sit(BotUser(request, "Juno"), nullptr);
  const bool there = Say(*request.server, PlayerId(request.account), PlayerReceiveDuelRequest,
                         Json::Object{{"source", Card(request, "bot-Juno")}, {"ws_url", Url(room)}});
  return there ? Ok() : Refuse(6, "This player is not there.");
});

}  // namespace
}  // namespace game::devserver
