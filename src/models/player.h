#pragma once
// Another player's card: in lists of friends, in rooms and guilds, on leaderboards, in messages.

#include "models/rank.h"
#include "models/user.h"

namespace game {

enum class GameState { Offline, Idle, Playing };  // idle: online, and free to be invited
enum class Relation { NoRelation, Friend };       // to who looks at the card

enum class GuildDuty { None, ViceLeader = 8, Leader = 10 };

struct GuildPlayerIntroModel {
  std::string GuildID, GuildName;  // empty: in no guild
  game::GuildDuty GuildDuty{};
  void Json(platform::JsonFields& f);
};

struct PlayerInfoModel {
  std::optional<UserModel> User;
  std::optional<VSRankModel> RankInfo;
  std::optional<GuildPlayerIntroModel> Guild;
  game::GameState GameState = game::GameState::Offline;
  game::Relation Relation = game::Relation::NoRelation;
  int64_t InteractTs = 0;  // server times, ms
  std::optional<int64_t> ActiveTs;

  std::string PlayerID() const { return User ? User->PlayerID : ""; }
  void Json(platform::JsonFields& f);
};

struct LeaderModel : PlayerInfoModel {  // on a board of the best
  struct Place {
    int score = 0;
    std::optional<int> rank;        // none: beyond the seats
    std::optional<double> percent;  // of all players, from the best
    void Json(platform::JsonFields& f) { f("score", score)("rank", rank)("percent", percent); }
  } place;
  void Json(platform::JsonFields& f) {
    PlayerInfoModel::Json(f);
    f("leader_info", place);
  }
};

}  // namespace game
