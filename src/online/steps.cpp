// Steps of a scripted run that open rooms and duels.

#include "net/network_helper.h"
#include "online/duel.h"
#include "online/private_rooms.h"
#include "online/room.h"
#include "platform/run/steps.h"

namespace game {
namespace {

const Step kRoom("room", [](const auto& words) {
  Rooms::Instance().Enter({.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room}, words.size() > 1 ? words[1] : "");
});

const Step kRooms("rooms", [](const auto&) { ShowPrivateRooms(); });

// Without a name, one of the local server's players challenges this one.
const Step kDuel("duel", [](const auto& words) {
  if (words.size() < 2) return void(NetworkHelper::Send(NetworkHelper::POSTRequest("/control/duel", {}, Json::Object{})));
  UserModel whom;
  whom.PlayerID = words[1].find_first_not_of("0123456789") == std::string::npos ? words[1] : "bot-" + words[1];
  whom.ScreenName = words[1];
  Challenge(whom);
});

}  // namespace
}  // namespace game
