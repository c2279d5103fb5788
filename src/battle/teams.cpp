#include "battle/teams.h"

#include "battle/arrivals.h"
#include "roles/team_roles.h"
#include "stage/actor.h"
#include "stage/entry_effects.h"

namespace game {
namespace {

constexpr int64_t kSettle = 1800;  // ms between the arrivals and the count

Task<std::shared_ptr<const BattleTeam>> LoadTeam(PlayerInfoModel player) {
  const UserModel user = player.User.value_or(UserModel());
  const Ranks rank = player.RankInfo.value_or(VSRankModel()).GetRank();
  std::vector<Task<StageEffectPtr>> effects;
  for (const auto& effect : user.EntryEffects) effects.push_back(LoadEntryEffect(effect, rank));
  std::vector<Task<std::optional<RoleLook>>> loads;
  for (const RoleModel& role : TeamOf(user)) loads.push_back(LoadLook(role));
  const auto team = std::make_shared<BattleTeam>();
  team->rank = rank;
  for (const auto& load : loads)
    if (auto look = co_await load) team->roles.push_back(std::move(*look));
  if (team->roles.empty())
    team->roles.push_back({.role = {.Rid = "BF_selfmade"}, .figure = {.prefab = Template::Find("BF_Default")}});
  for (const auto& effect : effects) team->entry.push_back(co_await effect);
  co_return team;
}

}  // namespace

Task<> LoadTeams(std::shared_ptr<Match> match) {
  std::vector<std::pair<size_t, Task<std::shared_ptr<const BattleTeam>>>> loads;
  for (size_t i = 0; i < match->fighters.size(); ++i)
    if (const Fighter& fighter = match->fighters[i]; !fighter.team) loads.emplace_back(i, LoadTeam(fighter.card));
  for (const auto& [who, load] : loads) match->fighters[who].team = co_await load;
  const int64_t arrivals = ArrivalTime(*match);
  match->plan.entry = arrivals > 0 ? arrivals + kSettle : 0;
}

}  // namespace game
