// In three old seasons good hits fill an energy. When it is full, the next note is a special one: whoever hits it grows,
// strikes, shields himself, or laughs off what he has suffered.

#include "foundation/sounds.h"
#include "mechanics/charge_mark.h"
#include "mechanics/giants.h"
#include "mechanics/phases.h"
#include "net/app_config_manager.h"

namespace game {
namespace {

constexpr int kGiants = 11, kRoles[] = {12, 13};  // seasons
constexpr ConfigKey<int> kLongCombo{"combo_fixed_value", 100}, kByCount{"execute_fixed_type", 0},
    kFull{"execute_fixed_value", 20};  // hits, or percent of all
constexpr double kComing = 2500;       // ms: sooner notes are on the lanes already

class Energy : public Mechanic {
 public:
  explicit Energy(BattleRoom& room) : room_(room), match_(*room.match) {
    for (const Fighter& fighter : match_.fighters) {
      Singer& singer = singers_[&fighter];
      singer.charge.step = 1 / std::max(1.f, Needed(fighter));
      singer.mark = Open<ChargeMark>(Object::Make("charge"));
      singer.mark->Follow(fighter.actor);
      singer.mark->Show(0);
    }
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind == Hit::Touch) return;
    Singer& singer = singers_[&by];
    const bool good = IsValidScore(hit.result);
    const bool own = &by == &match_.Self() || by.live;  // else nobody has seen a special note
    if (good && (hit.effect || (!own && singer.next != EffectNodeType::Normal)))
      return Release(by, hit.effect ? EffectNodeType(hit.effect) : singer.next);
    if (good) singer.charge.Add();
    else if (giants_) singer.charge.value = 0;
    if (singer.charge.value >= 1 && singer.next == EffectNodeType::Normal) Arm(by, hit.ts);
    singer.mark->Show(singer.charge.value);
  }
  Task<> Ended(Json) override {
    for (auto& [fighter, singer] : singers_) singer.mark->object.SetActive(false);
    return {};
  }

 private:
  struct Singer {
    Charge charge;
    EffectNodeType next = EffectNodeType::Normal;  // what his special note does, once he has earned it
    ChargeMark* mark = nullptr;
    Task<> effect;
  };

  float Needed(const Fighter& fighter) const {
    if (giants_) return float(kLongCombo());
    return kByCount() == 1 ? float(kFull()) : float(Steps(fighter) * kFull()) / 100;
  }
  int64_t Steps(const Fighter& of) const {
    return room_.battle.timeline.Steps(of.side, &of == &match_.Self() || of.live, 0, std::numeric_limits<int>::max());
  }
  const Fighter& Rival(const Fighter& of) const { return match_.fighters[&of == match_.fighters.data()]; }

  EffectNodeType Earned(const Fighter& by) const {  // Normal: not yet
    using enum EffectNodeType;
    const bool beaten = by.actor && by.actor->Beaten();
    const bool open = Rival(by).actor && !Rival(by).actor->Beaten();
    if (giants_ && SizeOf(match_, by) != Size::Giant) return Enlarge;
    if (giants_) return open ? HugeKill : Normal;
    const StageEffectPtr own = OwnEffect(match_, by);
    if (own && own->play == StageEffect::ForDefence) return ZuvDefense;
    if (own && own->play == StageEffect::ForAttack) return open ? VavizAttack : Normal;
    return beaten ? Cheese : Normal;
  }
  void Arm(const Fighter& by, int now) {
    const EffectNodeType earned = singers_[&by].next = Earned(by);
    if (&by != &match_.Self() || earned == EffectNodeType::Normal) return;
    for (Note& note : room_.battle.timeline.notes)
      if (!note.IsCPUCell() && !note.action->IsInvalidNode() && double(note.ts) > now + kComing) {
        note.effectType = earned;
        return;
      }
  }

  void Release(const Fighter& by, EffectNodeType what) {
    Singer& singer = singers_[&by];
    singer.charge.value = 0;
    singer.next = EffectNodeType::Normal;
    singer.mark->Show(0);
    SEPlayer::Instance().PlayOneShot("SE_Energy_Out");
    if (!by.actor) return;
    const Fighter& rival = Rival(by);
    using enum EffectNodeType;
    if (what == Enlarge) game::Enlarge(match_, by);
    if (what == Cheese) by.actor->Recover();
    if (what == ZuvDefense) singer.effect = by.actor->Defend(OwnEffect(match_, by));
    if (what == VavizAttack) singer.effect = Strike(by.actor, {rival.actor}, OwnEffect(match_, by));
    if (what == HugeKill) {
      const bool even = SizeOf(match_, rival) == Size::Giant;
      singer.effect = Strike(by.actor, {rival.actor}, even ? CommonStrike() : CommonStrike("coat", "press"));
    }
  }

  BattleRoom& room_;
  Match& match_;
  const bool giants_ = match_.season->SeasonID == kGiants;
  std::map<const Fighter*, Singer> singers_;
};
const MechanicKind kEnergy{"energy",
                           [](const Match& match) {
                             const int season = match.season ? match.season->SeasonID : 0;
                             return match.fighters.size() == 2 &&
                                    (season == kGiants || std::ranges::count(kRoles, season));
                           },
                           [](BattleRoom& room) { return std::make_unique<Energy>(room); }};

}  // namespace
}  // namespace game
