#include "versus/hub/last_match.h"

#include "net/network_helper.h"

namespace game {
namespace {

void Keep() {  // the game may end at any time
  PlayerPrefsSaveManager::SetData();
  PlayerPrefsSaveManager::Save();
}

}  // namespace

void LastMatch::Forget() {
  Type = None;
  ID = "";
  Room = "";
}

void LastMatch::Found(Kind kind, const std::string& id) {
  Type = kind;
  not_loaded = false;
  ID = id;
  Room = kind == Live ? id : "";
}

void LastMatch::Enter() {
  Entered = true;
  Keep();
}
void LastMatch::Settled() {
  Entered = false;
  Keep();
}

Task<> LastMatch::Tell(Action action) {
  Json body = Json::Object{
      {"client_id", NetworkHelper::GetNewClientID()}, {"type", Type.Get()}, {"action_type", static_cast<int>(action)}};
  if (Type == Recorded) body.Set("match_id", ID.Get());
  if (Type == Live) body.Set("room_id", Room.Get());
  const std::string path = "/korvandel/battle/match/action";
  co_await NetworkHelper::SimplePostRequestAsync<platform::Json>(path, {}, std::move(body));
}

}  // namespace game
