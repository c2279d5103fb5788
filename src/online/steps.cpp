// Steps of a scripted run that open rooms and duels.

#include "platform/run/steps.h"
#include "net/network_helper.h"
#include "online/duel.h"
#include "online/private_rooms.h"
#include "online/room.h"

namespace game {
namespace {

const Step kRoom("room", [](const auto& words) {
  Rooms::Instance().Enter({.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room},
                          words.size() > 1 ? words[1] : "");
});

const Step kRooms("rooms", [](const auto&) { ShowPrivateRooms(); });

Task<> FindAndChallenge(std::string whom) {
  const Json found =
      co_await NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/friend/search", {{"query", whom}});
  Challenge(FromJson<PlayerInfoModel>(found["items"].Items().at(0)["player"]));
}

// Without a name, one of the local server's players challenges this one.
const Step kDuel("duel", [](const auto& words) {
  if (words.size() > 1) FindAndChallenge(words[1]);
  else NetworkHelper::Send(NetworkHelper::POSTRequest("/control/duel", {}, Json::Object{}));
});

}  // namespace
}  // namespace game
