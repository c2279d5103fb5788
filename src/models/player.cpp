#include "models/player.h"

namespace game {

void GuildPlayerIntroModel::Json(platform::JsonFields& f) {
  f("guild_id", GuildID)("guild_name", GuildName)("guild_duty", GuildDuty);
}
void PlayerInfoModel::Json(platform::JsonFields& f) {
  f("user", User)("rank_info", RankInfo)("guild", Guild)("game_state", GameState);
  f("relation", Relation)("interact_ts", InteractTs)("active_ts", ActiveTs);
}

}  // namespace game
