#include "mechanics/auras.h"

#include <cmath>
#include <numbers>

#include "battle/battle_room.h"
#include "mechanics/giants.h"
#include "mechanics/gods.h"
#include "models/season.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kRules = 2;  // the rank of a side that is far ahead in the season; negative: BOSS
constexpr float kHeight = 0.3f, kSway = 0.08f, kAboveGiants = 0.9f;
constexpr float kMemory = 0.5f;
constexpr double kHover = 3;               // s, up and down
constexpr double kUp = 1000, kSink = 300;  // ms, beside a giant
constexpr double kLift = 0.5;              // s

int64_t RankOf(const Match& match) {
  return match.season ? match.season->Told["world_faction_rank"]["current_rank"].Int() : 0;
}
// Bosses of a boss fight belong to nobody, and wear what rules.
bool Rules(const Match& match, const Fighter& fighter) {
  const int64_t rank = RankOf(match);
  const bool boss = match.mode == PlayMode::BossFight && fighter.side == PlayType::Boss && !IsGod(fighter);
  return std::abs(rank) == kRules && (boss || int64_t(fighter.faction) == rank / kRules);
}

Object AddAura(const Actor& singer, const char* layout) {
  const Object aura = Object::Make("aura", singer.body->GetRolePart()->object);
  MakeLayout(layout, aura);
  aura.SetScale(kOnStage);
  aura.SetPosition(Actor::kAlone);
  aura.SetSorting(0);
  return aura;
}

class Auras : public Mechanic {
 public:
  explicit Auras(BattleRoom& room) : match_(*room.match) {
    for (const Fighter& fighter : match_.fighters) {
      if (fighter.actor && Rules(match_, fighter))
        AddAura(*fighter.actor, RankOf(match_) > 0 ? "BrightAura" : "DuskAura");
      if (fighter.actor && IsGod(fighter)) AddAura(*fighter.actor, "GodsAura");
    }
  }
  // Beside a giant they rise. Of a trial's god only the memory is there, unless he is just recording it.
  void Frame(double now) override {
    const bool giants = std::ranges::any_of(
        match_.fighters, [&](const Fighter& fighter) { return SizeOf(match_, fighter) == Size::Giant; });
    const double passed = now - std::exchange(now_, now);
    above_ = std::clamp(above_ + float(giants ? passed / kUp : -passed / kSink), 0.f, 1.f);
    const float way = float(std::sin(now / 1000 / kHover * 2 * std::numbers::pi));
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor && IsGod(fighter)) {
        const RoleDecorRolePart& part = *fighter.actor->body->GetRolePart();
        part.object.SetPosition({0, Mix(duel_ ? kHeight / 2 : kHeight, kAboveGiants, above_) + kSway * way});
        if (match_.mode == PlayMode::Trial && &fighter != &match_.Self()) part.contentContainer.SetAlpha(kMemory);
      }
  }

 private:
  Match& match_;
  const bool duel_ = match_.live && match_.fighters.size() == 2 && !AgainstGod(match_);  // both came as gods
  double now_ = 0;
  float above_ = 0;  // giants, from 0 to 1
};
const MechanicKind kMechanic{"auras",
                             [](const Match& match) {
                               return std::ranges::any_of(match.fighters, [&](const Fighter& fighter) {
                                 return Rules(match, fighter) || IsGod(fighter);
                               });
                             },
                             [](BattleRoom& room) { return std::make_unique<Auras>(room); }};

}  // namespace

Scope Exalt(Ref<Actor> singer) {
  if (!singer) return {};
  const Object light = AddAura(*singer, "GodsAura"), lifted = singer->body->GetRolePart()->object;
  MoveYTo(lifted, kHeight, kLift);
  return Scope([=] {
    light.Destroy();
    MoveYTo(lifted, 0, kLift);
  });
}

}  // namespace game
