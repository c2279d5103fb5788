#include "modes/worldboss/periods.h"

#include <algorithm>

#include "shell/season.h"

namespace game {

void WorldBossPeriod::Json(JsonFields& f) {
  f("id", boss)("period_id", id)("description", about)("description_guild", about_guild)("role", figure);
  f("start_ts", start)("close_ts", close)("remaining_plays", plays)("season_id", season)("min_rank", rank);
  f("highest_diamond", diamonds)("play_mode", classes)("reward_receive", keys)("reward_receive_guild", guild_keys);
}

WorldBossPeriod::Relation WorldBossPeriod::At(int64_t now) const {
  if (close < now) return After;
  if (now < start) return Before;
  return plays > 0 ? During : After;
}

std::vector<WorldBossPeriod> WorldBossPeriods() {
  return Seasons::Told<std::vector<WorldBossPeriod>>("world_boss_entry").value_or(std::vector<WorldBossPeriod>());
}

const WorldBossPeriod* NextToPlay(const std::vector<WorldBossPeriod>& periods, int64_t now) {
  const auto next =
      std::ranges::find_if(periods, [&](const auto& period) { return period.At(now) != WorldBossPeriod::After; });
  return next == periods.end() ? nullptr : &*next;
}

const WorldBossPeriod* LatestOnBoards(const std::vector<WorldBossPeriod>& periods, int64_t now) {
  const WorldBossPeriod* latest = nullptr;
  for (const WorldBossPeriod& period : periods)
    if (period.start <= now) latest = &period;
  return latest;
}

static GameStartInfo Start(const WorldBossPeriod& period, GameStartInfo::Way by) {
  GameStartInfo info{.mode = AppLocation::VSWorldBoss, .by = by};
  info.asks = Json::Object{{"id", period.boss}, {"period_id", period.id}, {"play_mode", period.classes ? 1 : 0}};
  info.begins = Json::Object{{"world_boss", Json::Object{{"id", period.boss}, {"period_id", period.id}}}};
  return info;
}
GameStartInfo WorldBossMatch(const WorldBossPeriod& period) { return Start(period, GameStartInfo::Way::Match); }
GameStartInfo WorldBossRoom(const WorldBossPeriod& period, const std::string& guild) {
  GameStartInfo info = Start(period, GameStartInfo::Way::Room);
  info.asks.Set("guild_id", guild);
  return info;
}

}  // namespace game
