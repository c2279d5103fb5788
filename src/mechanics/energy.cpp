// In four old seasons good hits fill an energy. When it is full, the next note is a special one: whoever hits it grows,
// strikes, shields himself, or laughs off what he has suffered.

#include "foundation/sounds.h"
#include "mechanics/charge_mark.h"
#include "mechanics/giants.h"
#include "mechanics/knocks.h"
#include "mechanics/phases.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"

namespace game {
namespace {
using enum EffectNodeType;

constexpr int kKills = 10, kGiants = 11, kLast = 13;  // seasons; in the last two singers have roles
constexpr ConfigKey<int> kLongCombo{"combo_fixed_value", 100};
constexpr double kComing = 2500;  // ms: sooner notes are on the lanes already
constexpr double kFade = 0.3;     // s
constexpr float kGhost = 0.5f;

// Of whoever plays for him, else of another one of his team.
StageEffectPtr KillOf(const Fighter& fighter) {
  const size_t roles = fighter.team ? fighter.team->roles.size() : 0;
  for (size_t i = 0; i < roles; ++i) {
    const StageEffects& effects = fighter.team->roles[(size_t(fighter.role) + i) % roles].effects;
    if (const auto kill = effects.find("mid_effect_config"); kill != effects.end() && kill->second) return kill->second;
  }
  return nullptr;
}

// Then the loser is a ghost, as long as he is beaten.
Task<> Kill(Ref<Actor> by, Ref<Actor> at, StageEffectPtr effect) {
  co_await Strike(by, {at}, effect);
  const auto beaten = [at] { return at && at->Beaten(); };
  if (!beaten()) co_return;
  const Scope over([at] {
    if (at) FadeTo(at->object, 1, kFade);
  });
  FadeTo(at->object, kGhost, kFade);
  co_await Until([=] { return !beaten(); });
}

class Energy : public Mechanic {
 public:
  explicit Energy(BattleRoom& room) : room_(room), match_(*room.match) {
    for (const Fighter& fighter : match_.fighters) {
      if (season_ == kKills && !KillOf(fighter)) continue;
      ChargedSinger& singer = singers_[&fighter];
      singer.charge.step = 1 / Needed(fighter);
      singer.mark = Open<ChargeMark>(Object::Make("charge"));
      singer.mark->Follow(fighter.actor);
      Show(fighter);
    }
    if (season_ == kLast) MarkOwn();
  }

  void Judged(Fighter& by, const Hit& hit, const Note* note) override {
    if (hit.kind == Hit::Touch || !singers_.contains(&by)) return;
    Charge& charge = singers_[&by].charge;
    const bool good = IsValidScore(hit.result);
    const bool recorded = !by.live && &by != &match_.Self() && note && hit.check == 0;
    const EffectNodeType special = recorded ? note->effectType : EffectNodeType(hit.effect);
    if (good && special != Normal) Release(by, special);
    else if (good) charge.Add();
    else if (season_ == kGiants) charge.value = 0;
    if (charge.Full()) Arm(by, hit.ts);
    Show(by);
  }
  void Returned() override {
    for (auto& [fighter, singer] : singers_) {
      singer.effect.Cancel();
      if (fighter->actor) fighter->actor->Recover();
    }
  }
  Task<> Ended(Json) override {
    singers_.HideMarks();
    return {};
  }

 private:
  // Each of the player's singers may have a sign of his own for it.
  void MarkOwn() {
    const Fighter& self = match_.Self();
    for (int role = 0; self.team && role < int(self.team->roles.size()); ++role)
      for (const auto& [name, effect] : self.team->roles[size_t(role)].effects)
        if (effect && effect->note)
          room_.field->Mark(effect->note->Make(room_.field->object), [&self, role](const Note& note) {
            return !note.IsCPUCell() && note.effectType >= ZuvDefense && self.role == role;
          });
  }

  float Needed(const Fighter& fighter) const {
    return season_ == kGiants ? float(std::max(kLongCombo(), 1)) : FullCharge(Steps(fighter));
  }
  int64_t Steps(const Fighter& of) const {
    return room_.battle.timeline.Steps(of.side, &of == &match_.Self() || of.live, 0, std::numeric_limits<int>::max());
  }
  const Fighter& Rival(const Fighter& of) const { return match_.fighters[&of == match_.fighters.data()]; }
  void Show(const Fighter& of) { singers_[&of].mark->Show(singers_[&of].charge.value, Earns(of)); }

  EffectNodeType Earns(const Fighter& by) const {
    if (season_ == kKills) return MidKill;
    if (season_ == kGiants) return SizeOf(match_, by) == Size::Giant ? HugeKill : Enlarge;
    const StageEffectPtr own = OwnEffect(match_, by);
    if (own && own->play == StageEffect::ForDefence) return ZuvDefense;
    return own && own->play == StageEffect::ForAttack ? VavizAttack : Cheese;
  }
  bool IsTime(const Fighter& by, EffectNodeType earned) const {
    const Ref<Actor> rival = Rival(by).actor;
    if (earned == Cheese) return by.actor && by.actor->Beaten();
    if (earned == Enlarge || earned == ZuvDefense || !rival) return true;
    return !rival->Reels() && (earned == VavizAttack || !rival->Beaten());
  }
  // A full energy waits for its moment. Of a live player his own screen says which note it is.
  void Arm(const Fighter& by, int now) {
    const EffectNodeType earned = Earns(by);
    if (by.live || !IsTime(by, earned)) return;
    for (Note& note : room_.battle.timeline.notes) {
      const bool own = note.IsCPUCell() == (&by != &match_.Self());
      if (!own || note.action->IsInvalidNode() || double(note.ts) <= now + kComing) continue;
      note.effectType = earned;
      return Spend(by);
    }
  }
  void Spend(const Fighter& by) {
    singers_[&by].charge.value = 0;
    SEPlayer::Instance().PlayOneShot("SE_Energy_Out");
  }

  void Release(const Fighter& by, EffectNodeType what) {
    if (by.live) Spend(by);
    if (!by.actor) return;
    const Ref<Actor> rival = Rival(by).actor;
    const StageEffectPtr own = OwnEffect(match_, by);
    Task<>& effect = singers_[&by].effect;
    if (what == Enlarge) game::Enlarge(match_, by);
    if (what == Cheese) {
      by.actor->Recover();
      game::Show(by.actor, Played::Mended);
    }
    if (what == ZuvDefense) effect = by.actor->Defend(own);
    if (what == VavizAttack && rival && !rival->Reels()) effect = Strike(by.actor, {rival}, own);
    if (what == HugeKill) {
      if (&by == &match_.Self()) SEPlayer::Instance().PlayOneShot("SE_Kill_Note_S11");
      const bool even = SizeOf(match_, Rival(by)) == Size::Giant;
      const auto& effects = by.actor->Look().effects;
      const auto brought = effects.find(even ? "evenConfig" : "squishConfig");
      const StageEffectPtr common = even ? CommonStrike() : CommonStrike("coat", "press");
      effect = Strike(by.actor, {rival}, brought != effects.end() && brought->second ? brought->second : common);
    }
    if (what != MidKill) return;
    if (&by == &match_.Self()) SEPlayer::Instance().PlayOneShot("SE_Kill_Note");
    effect = Kill(by.actor, rival, KillOf(by));
  }

  BattleRoom& room_;
  Match& match_;
  const int season_ = match_.season->SeasonID;
  ChargedSingers singers_;
};
const MechanicKind kEnergy{"energy",
                           [](const Match& match) {
                             const int season = SeasonIn(match);
                             return match.fighters.size() == 2 && season >= kKills && season <= kLast;
                           },
                           [](BattleRoom& room) { return std::make_unique<Energy>(room); }};

}  // namespace
}  // namespace game
