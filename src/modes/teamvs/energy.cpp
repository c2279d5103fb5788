// In two old seasons good hits fill an energy for each of the six. Whoever has it full strikes one of the others, shields
// himself, or laughs off what he has suffered.

#include "battle/battle_room.h"
#include "foundation/sounds.h"
#include "mechanics/charge_mark.h"
#include "models/season.h"

namespace game {
namespace {

constexpr int kFirst = 12, kLast = 13;  // seasons

class TeamEnergy : public Mechanic {
 public:
  explicit TeamEnergy(BattleRoom& room) : match_(*room.match) {
    constexpr int kWhole = std::numeric_limits<int>::max();
    for (const Fighter& fighter : match_.fighters) {
      const bool shared = fighter.live || &fighter == &match_.Self();
      ChargedSinger& singer = singers_[&fighter];
      singer.charge.step = 1 / FullCharge(room.battle.timeline.Steps(fighter.side, shared, 0, kWhole));
      singer.mark = Open<ChargeMark>(Object::Make("charge"));
      singer.mark->Follow(fighter.actor);
    }
  }
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind == Hit::Touch || !IsValidScore(hit.result) || !by.actor) return;
    ChargedSinger& singer = singers_[&by];
    singer.charge.Add();
    if (singer.charge.Full()) Release(by, singer, hit.ts);
    singer.mark->Show(singer.charge.value);
  }
  Task<> Ended(Json) override {
    singers_.HideMarks();
    return {};
  }

 private:
  void Release(const Fighter& by, ChargedSinger& singer, int ts) {
    const StageEffectPtr own = OwnEffect(match_, by);
    const auto others = VictimsOf(match_, Opposite(by.side));
    if (own && own->play == StageEffect::ForDefence) singer.effect = by.actor->Defend(own);
    else if (own && own->play == StageEffect::ForAttack && !others.empty())
      singer.effect = Strike(by.actor, {others[Chance(by, ts) % others.size()]}, own);
    else if (by.actor->Beaten()) by.actor->Recover();
    else return;  // it waits until there is something to laugh off
    singer.charge.value = 0;
    SEPlayer::Instance().PlayOneShot("SE_Energy_Out");
  }
  // The same at every screen.
  size_t Chance(const Fighter& by, int ts) const { return size_t(match_.start.value_or(0) + HashOf(by.id) + ts); }

  Match& match_;
  ChargedSingers singers_;
};
const MechanicKind kEnergy{"energy of teams",
                           [](const Match& match) {
                             const int season = match.season ? match.season->SeasonID : 0;
                             return match.mode == PlayMode::TeamVS && season >= kFirst && season <= kLast;
                           },
                           [](BattleRoom& room) { return std::make_unique<TeamEnergy>(room); }};

}  // namespace
}  // namespace game
