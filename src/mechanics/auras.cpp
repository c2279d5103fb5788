// A look from a fact: singers of the side that rules the season glow, and gods hover in a light of their own.

#include <cmath>
#include <numbers>

#include "battle/battle_room.h"

namespace game {
namespace {

constexpr int kRules = 2;  // the rank of a side that is far ahead in the season; negative: BOSS
constexpr float kHeight = 0.3f, kSway = 0.08f;
constexpr float kMemory = 0.5f;
constexpr double kHover = 3;  // s, up and down

bool IsGod(const Match&, const Fighter& fighter) {
  const auto& effects = fighter.team ? fighter.team->entry : std::vector<StageEffectPtr>();
  return std::ranges::any_of(effects, [](const auto& effect) { return effect && effect->god; });
}
// Bosses of a boss fight belong to nobody, and wear what rules.
bool Rules(const Match& match, const Fighter& fighter) {
  const int64_t rank = match.season ? match.season->Told["world_faction_rank"]["current_rank"].Int() : 0;
  const bool boss = match.mode == PlayMode::BossFight && fighter.side == PlayType::Boss && !IsGod(match, fighter);
  return std::abs(rank) == kRules && (boss || int64_t(fighter.faction) == rank / kRules);
}
constexpr struct {
  const char* layout;
  bool (*worn)(const Match&, const Fighter&);
} kAuras[] = {{"RulersAura", Rules}, {"GodsAura", IsGod}};

class Auras : public Mechanic {
 public:
  explicit Auras(BattleRoom& room) : match_(*room.match) {
    for (const Fighter& fighter : match_.fighters)
      for (const auto& [layout, worn] : kAuras)
        if (fighter.actor && worn(match_, fighter)) {
          const Object aura = Object::Make("aura", fighter.actor->body->GetRolePart()->object);
          MakeLayout(layout, aura);
          aura.SetScale(kOnStage);
          aura.SetPosition(Actor::kAlone);
          aura.SetSorting(0);
        }
  }
  // Of a trial's god only the memory is there, unless he is just recording it.
  void Frame(double now) override {
    const double way = std::sin(now / 1000 / kHover * 2 * std::numbers::pi);
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor && IsGod(match_, fighter)) {
        const RoleDecorRolePart& part = *fighter.actor->body->GetRolePart();
        part.object.SetPosition({0, kHeight + kSway * float(way)});
        if (match_.mode == PlayMode::Trial && &fighter != &match_.Self()) part.contentContainer.SetAlpha(kMemory);
      }
  }

 private:
  Match& match_;
};
const MechanicKind kMechanic{"auras",
                             [](const Match& match) {
                               return std::ranges::any_of(match.fighters, [&](const Fighter& fighter) {
                                 return Rules(match, fighter) || IsGod(match, fighter);
                               });
                             },
                             [](BattleRoom& room) { return std::make_unique<Auras>(room); }};

}  // namespace
}  // namespace game
