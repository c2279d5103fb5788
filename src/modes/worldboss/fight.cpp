#include "modes/worldboss/fight.h"

#include <algorithm>

#include "modes/bossfight/screens.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

constexpr int kSpans = 12;  // the bar's width is so small a part of what all could reach
constexpr int kBar = 200;   // percent of breath that one is ahead when the bar is all his

const BattleEndRow kEnd{
    PlayMode::WorldBoss, "world_boss_end", AppDynamicConfigManager::TryGetWorldBossRewardDescValue,
    [](const Match& match) { return std::ranges::any_of(Reached(match), &std::pair<std::string, bool>::second); }};

}  // namespace

int Breath::Percent(PlayType side) const {
  const auto [left, most] = side == PlayType::Boss ? std::pair(boss, most_boss) : std::pair(singers, most_singers);
  return most > 0 ? (100 * std::clamp(left, 0, most) + most - 1) / most : 0;
}

int WorldBossPoints(const Match& match, const std::vector<WinCondition>& goals, PlayType side) {
  const auto ahead = [&](const WinCondition& goal) {
    return BossFightPoints(match, goal, PlayType::Bf) - BossFightPoints(match, goal, PlayType::Boss);
  };
  return BossFightPoints(match, *std::ranges::max_element(goals, {}, ahead), side);
}

void SetPoints(Match& match, int player_class) {
  const Json& health = match.detail["world_boss"]["health_info"];
  if (health.IsObject()) {
    const int boss = int(health["boss_hp"].Int()), most = int(health["bf_max_hp"].Int(100));
    const auto breath = match.loaded.Of<Breath>() =
        std::make_shared<Breath>(boss, int(health["bf_hp"].Int(most)), boss, most, Instrument(player_class));
    match.points = [breath](const Match&, PlayType side) { return breath->Percent(side); };
    match.span = kBar;
    return;
  }
  auto goals = GoalOf(match).conditions;
  std::erase_if(goals, [](const WinCondition& goal) { return goal.type > WinCondition::TotalScore; });
  if (goals.empty()) return;
  match.points = [goals](const Match& now, PlayType side) { return WorldBossPoints(now, goals, side); };
  match.span = std::max(match.FullScore() * SingersOf(match, PlayType::Bf) / kSpans, 1);
}

}  // namespace game
