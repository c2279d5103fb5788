#include "battle/goal.h"

#include "battle/match.h"
#include "foundation/i18n.h"

namespace game {

void WinCondition::Json(JsonFields& f) { f("type", type)("value", value); }
void Goal::Json(JsonFields& f) { f("boss", boss)("win_conditions", conditions); }

std::string WinCondition::Text() const {
  if (type < OneScore || type > BeatAll) return "";
  const std::string key = "win_condition_type_" + std::to_string(type);
  const bool counts = type <= TotalScore || type == FinishSongAndScore;
  return counts ? I18N::TextWithArgs(key, {std::to_string(value)}) : I18N::Text(key);
}

// Each mode has an entry of its own. What it leaves out may stand in another one; the boss, apart from them all.
Goal GoalOf(const Match& match) {
  Goal goal;
  for (const char* mode : {"god_slaying", "world_boss", "bossfight"}) {
    if (!match.detail[mode].IsObject()) continue;
    auto told = FromJson<Goal>(match.detail[mode]);
    if (told.boss) goal.boss = told.boss;
    if (!told.conditions.empty()) goal.conditions = std::move(told.conditions);
  }
  if (!goal.boss && match.detail["boss"].IsObject()) goal.boss = FromJson<RoleModel>(match.detail["boss"]);
  return goal;
}

std::vector<std::pair<std::string, bool>> Reached(const Match& match) {
  std::vector<std::pair<std::string, bool>> reached;
  const auto& met = match.result["condition_meet"].Items();
  for (const WinCondition& condition : GoalOf(match).conditions)
    reached.emplace_back(condition.Text(), reached.size() < met.size() && met[reached.size()].Int() != 0);
  return reached;
}

}  // namespace game
