// Steps of a scripted run that open rooms and duels.

#include "platform/run/steps.h"

#include <algorithm>
#include <cstdio>

#include "net/network_helper.h"
#include "online/duel.h"
#include "online/private_rooms.h"
#include "online/room.h"

namespace game {
namespace {

Task<> EnterAndTell(GameStartInfo info, std::string code) {
  co_await Rooms::Instance().Enter(std::move(info), std::move(code));
  if (const Room* room = Rooms::Instance().Current())
    std::printf("room %s\n", room->id.c_str());  // for who wants to join
  std::fflush(stdout);
}

// room [MODE] [CODE | search]: the mode by its name in logs, "boss_fight"; as it is today, where it is open.
const Step kRoom("room", [](const auto& words) {
  GameStartInfo info{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room};
  std::string code;
  for (size_t i = 1; i < words.size(); ++i) {
    const auto mode = std::ranges::find_if(ModeType::All(), [&](const auto& entry) {
      return entry.second->make()->Row({.mode = entry.first, .by = info.by}).refer == words[i];
    });
    if (words[i] == "search") info.by = GameStartInfo::Way::Match;
    else if (mode != ModeType::All().end()) info.mode = mode->first;
    else code = words[i];
  }
  const ModeType& type = *ModeType::Find(info.mode);
  if (const auto today = type.today ? type.today() : std::nullopt) {
    const GameStartInfo::Way by = std::exchange(info, *today).by;
    info.by = by;
  }
  EnterAndTell(info, code);
});

const Step kRooms("rooms", [](const auto&) { ShowPrivateRooms(); });

Task<> FindAndChallenge(std::string whom) {
  const Json found =
      co_await NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/friend/search", {{"query", whom}});
  const auto& players = found["items"].Items();
  if (players.empty()) throw platform::StepError("nobody has this name");
  Challenge(FromJson<PlayerInfoModel>(players[0]["player"]));
}

// Without a name, one of the local server's players challenges this one.
const Step kDuel("duel", 0, [](Step::Words words) -> Task<> {
  if (words.size() > 1) co_await FindAndChallenge(words[1]);
  else NetworkHelper::Send(NetworkHelper::POSTRequest("/control/duel", {}, Json::Object{}));
});

}  // namespace
}  // namespace game
