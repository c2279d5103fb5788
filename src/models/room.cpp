#include "models/room.h"

namespace game {
namespace {

// A game's host is number 1, a guest number 2.
void ReadSeat(RoomPlayer& player, platform::JsonFields& f) {
  int duty = 2;
  f("duty", duty)("online", player.online)("status", player.status)("summoner_player_id", player.summoned_by);
  f("world_faction", player.world_faction);
  player.host = duty == 1;
}

}  // namespace

void RoomPlayer::Json(platform::JsonFields& f) {
  platform::Json card, role, chosen;
  f("player", card)("boss_fight", role)("team_vs", role)("stage_info", chosen)("result", result);
  if (card.IsObject()) {
    platform::JsonFields who(std::as_const(card)), seat(std::as_const(role));
    who("user", user), who("rank_info", rank), who("guild", guild), who("relation", relation);
    ReadSeat(*this, seat);
    constexpr int kReal = 2;  // played at this moment
    std::optional<int> hits;
    seat("hit_type", hits), seat("position", position), seat("faction", faction), seat("location", place),
        seat("player_class", player_class);
    f("stage", stage)("process_id", process);
    live = hits ? *hits == kReal : process.empty();
  } else {
    ReadSeat(*this, f);
    f("user", user)("rank_info", rank)("guild", guild)("relation", relation)("loading_progress", percent);
    bool played = false;
    f("non_real_player", played);
    real = !played;
    platform::JsonFields song(std::as_const(chosen));
    song("stage", stage);
  }
  id = user.PlayerID;
}

}  // namespace game
