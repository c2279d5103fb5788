#include "models/versus.h"

namespace game {

void VSRivalModel::Json(platform::JsonFields& f) {
  PlayerInfoModel::Json(f);
  f("world_faction", WorldFaction);
}
void VSMatchInfoModel::Timing::Json(platform::JsonFields& f) { f.Within("result_delay", ResultDelay, 0, 30000); }
void VSMatchInfoModel::Json(platform::JsonFields& f) {
  f("type", Type)("match_id", MatchID)("stoken", SToken)("rival_info_v2", Rival)("player_info", Player);
  f("stage", Stage)("play_type", PlayType).Within("delay", Delay, 0, 60000)("dummy", Dummy)("world_faction", Faction);
}

}  // namespace game
