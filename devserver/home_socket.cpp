#include "devserver/home_socket.h"

#include <algorithm>
#include <set>

#include "devserver/people.h"
#include "models/locations.h"

namespace game::devserver {
namespace {

struct Homes {
  std::map<std::string, std::vector<std::weak_ptr<Socket>>> sockets;  // by player id; of each of his devices
  std::set<std::string> busy;                                         // likewise
};

// On the device that he took up last.
std::shared_ptr<Socket> SocketOf(Server& server, const std::string& player_id) {
  auto& sockets = server.Common().Of<Homes>().sockets[player_id];
  std::erase_if(sockets, [](const auto& socket) { return socket.expired(); });
  return sockets.empty() ? nullptr : sockets.back().lock();
}

const Messages opened("/ws/home", Messages::kOpened, [](Socket& socket, const Json&) {
  socket.opened.Common<Homes>().sockets[PlayerId(socket.opened.account)].push_back(socket.weak_from_this());
  socket.opened.Mine<LastSeen>().at = socket.opened.Now();  // should the server end before he goes
});
const Messages closed("/ws/home", Messages::kClosed,
                      [](Socket& socket, const Json&) { socket.opened.Mine<LastSeen>().at = socket.opened.Now(); });

const Messages status("/ws/home", GetClientStatus, [](Socket& socket, const Json& message) {  // where the player is
  std::set<std::string>& busy = socket.opened.Common<Homes>().busy;
  const std::string id = PlayerId(socket.opened.account);
  const Json& place = message["payload"];
  if (place["game_location"].Int() == static_cast<int>(GameLocation::PlayRoom) ||
      place["app_location"].Int() == static_cast<int>(AppLocation::BeingSummoned))
    busy.insert(id);
  else busy.erase(id);
});

// Whoever asks for an acknowledgement waits for a message with the same client id.
const Messages others("/ws/home", Messages::kAny, [](Socket& socket, const Json& message) {
  if (message["need_ack"].Bool()) socket.Answer(message, WSMessageType(message["type"].Int()), message["payload"]);
});

// Says anything to all players that are there, for whoever tests a running game from outside.
const Route say("POST", "/control/say", [](const Request& request) {
  for (const auto& [player, socket] : request.Common<Homes>().sockets)
    Say(*request.server, player, WSMessageType(request.body["type"].Int()), request.body["payload"]);
  return Ok();
});

}  // namespace

bool Say(Server& server, const std::string& player_id, WSMessageType type, Json payload) {
  const auto socket = SocketOf(server, player_id);
  if (socket) socket->Send(Json::Object{{"type", static_cast<int>(type)}, {"payload", std::move(payload)}});
  return socket != nullptr;
}

bool IsHere(Server& server, const std::string& player_id) { return SocketOf(server, player_id) != nullptr; }

bool IsBusy(Server& server, const std::string& player_id) {
  return server.Common().Of<Homes>().busy.contains(player_id);
}

bool OthersAreHere(const Request& request) {
  return std::ranges::any_of(PlayerIds(*request.server), [&](const std::string& id) {
    return id != PlayerId(request.account) && IsHere(*request.server, id);
  });
}

}  // namespace game::devserver
