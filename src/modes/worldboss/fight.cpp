#include "modes/worldboss/fight.h"

#include <algorithm>

#include "battle/battle_room.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/strike.h"
#include "modes/bossfight/boss_fight.h"
#include "platform/tree/tween.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

constexpr int kSpans = 12;                       // the bar's width is so small a part of what all could reach
constexpr int kBossBreath = 800, kBreath = 100;  // unless the server says so
constexpr int kBar = 200;                        // percent of breath that one is ahead when the bar is all his

const BattleEndRow kEnd{
    PlayMode::WorldBoss, "world_boss_end", AppDynamicConfigManager::TryGetWorldBossRewardDescValue,
    [](const Match& match) { return std::ranges::any_of(Reached(match), &std::pair<std::string, bool>::second); }};

// What the server hears of it. It decides by itself.
struct Outcome : Mechanic {
  explicit Outcome(BattleRoom& room) : room(room) {}
  void Report(Json& play) override {
    constexpr int kLost = 0, kWon = 2;
    Match& match = *room.match;
    const auto reached = [&](const WinCondition& goal) { return HasReached(match, goal); };
    const bool won = std::ranges::any_of(GoalOf(match).conditions, reached);
    play.Set("battle", Json(play["battle"]).Set("result", won ? kWon : kLost));
  }
  BattleRoom& room;
};
const MechanicKind kOutcome{"outcome", [](const Match& match) { return match.mode == PlayMode::WorldBoss; },
                            [](BattleRoom& room) { return std::make_unique<Outcome>(room); }};

// While the stage is still empty it comes up from the dark.
class Surfacing : public Mechanic {
 public:
  explicit Surfacing(BattleRoom& room) : match_(room.match) { Show(0); }

 private:
  static constexpr double kDeep = 700, kRise = 1.8;  // ms, s
  static constexpr Color kDark{0.1f, 0.12f, 0.25f};

  void Show(float up) const {
    for (const Ref<Actor>& boss : ActorsOf(*match_, PlayType::Boss)) {
      boss->Grow(std::max(up, 0.1f));
      boss->object.SetTint(Mix(kDark, Color(), std::min(up, 1.f)));
    }
  }
  Task<> Rise() {
    co_await Delay(kDeep);
    SEPlayer::Instance().PlayOneShot("SE_Enlarge_SP_0");
    StartTween(this, kRise, Ease::OutCubic, [this](float up) { Show(up); });
  }
  const std::shared_ptr<Match> match_;
  const Task<> rise_ = Rise();
};
const MechanicKind kSurfacing{
    "surfacing", [](const Match& match) { return match.mode == PlayMode::WorldBoss && match.plan.entry > 0; },
    [](BattleRoom& room) { return std::make_unique<Surfacing>(room); }};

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

bool HasReached(Match& match, const WinCondition& goal) {
  const auto breath = match.loaded.Of<Breath>();
  switch (goal.type) {
    case WinCondition::OneScore:
    case WinCondition::TotalScore: return BossFightPoints(match, goal, PlayType::Bf) >= goal.value;
    case WinCondition::Survive: return breath && breath->singers > 0;
    case WinCondition::Slain: return breath && breath->boss <= 0;
    default: return false;
  }
}

void SetPoints(Match& match, int player_class) {
  if (match.plan.classes > 0) {
    const Json& health = match.detail["world_boss"]["health_info"];
    const int boss = int(health["boss_hp"].Int(kBossBreath)), most = int(health["bf_max_hp"].Int(kBreath));
    const auto breath = match.loaded.Of<Breath>() =
        std::make_shared<Breath>(boss, int(health["bf_hp"].Int(most)), boss, most, Instrument(player_class));
    match.sides[PlayType::Bf] = {.name = I18N::Text("world_boss_breath")};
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
