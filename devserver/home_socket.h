#pragma once
// The socket that the app keeps open. Features add a handler for each of their message types on "/ws/home".

#include "devserver/server.h"

namespace game::devserver {

// To the player with this id, who may be away: false then.
bool Say(Server& server, const std::string& player_id, WSMessageType type, Json payload);

bool IsHere(Server& server, const std::string& player_id);
bool IsBusy(Server& server, const std::string& player_id);  // sings, or waits to be called as a god
struct LastSeen {                                           // when the player went
  static constexpr const char* kKept = "last_seen";
  int64_t at = 0;
  void Json(JsonFields& f) { f("at", at); }
};
bool OthersAreHere(const Request& request);

}  // namespace game::devserver
