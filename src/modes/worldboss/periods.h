#pragma once
// When the world boss comes up, and what the player may do then. Times are the server's, in ms.

#include <optional>
#include <string>
#include <vector>

#include "models/role.h"
#include "online/room.h"

namespace game {

struct WorldBossPeriod {
  enum Relation { Before, During, After };
  struct Keys {  // plays that still bring a reward
    int left = 0, most = 0;
    int64_t next = 0;  // when they are full again
    void Json(JsonFields& f) { f("current", left)("max", most)("next_ts", next); }
  };
  std::string boss, id, about, about_guild;
  std::optional<RoleModel> figure;
  int64_t start = 0, close = 0;
  int plays = 0, season = 0, rank = 0,
      diamonds = 0;      // left; in which it is; the lowest that may sing; the highest reward
  bool classes = false;  // each singer has one, and both sides have HP
  Keys keys, guild_keys;

  bool Runs(int64_t now) const { return start <= now && now <= close; }
  Relation At(int64_t now) const;  // also over once nothing is left to play
  void Json(JsonFields& f);
};

std::vector<WorldBossPeriod> WorldBossPeriods();  // of the season, in the order of time
// Null: there is none.
const WorldBossPeriod* NextToPlay(const std::vector<WorldBossPeriod>& periods, int64_t now);
const WorldBossPeriod* LatestOnBoards(const std::vector<WorldBossPeriod>& periods, int64_t now);

GameStartInfo WorldBossMatch(const WorldBossPeriod& period);                           // with whoever else searches
GameStartInfo WorldBossRoom(const WorldBossPeriod& period, const std::string& guild);  // of the player's guild

void ShowWorldBoss();                                                  // the entry
void SeeWorldBoss(const WorldBossPeriod& period);                      // no need to announce it any more
void ShowWorldBossBoards(const WorldBossPeriod* period, bool guilds);  // none: what it takes to get on them

}  // namespace game
