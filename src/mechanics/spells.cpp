// Above a singer who is shielded or beaten: for how long.

#include "battle/battle_room.h"

namespace game {
namespace {

class SpellMark : public View {
 public:
  void Follow(const Fighter& whose) {
    actor_ = whose.actor;
    object.SetScale(kOnStage);
    object.SetSorting(kAboveBlows);
  }

 private:
  void Late() override {
    const Spell* spell = actor_ && actor_->object.Active() ? actor_->Under() : nullptr;
    body.SetActive(spell);
    if (!spell) return;
    object.SetPosition(actor_->LabelPlace());
    bar.SetAmount(spell->Left());
    if (std::exchange(shown_, spell->since) == spell->since) return;
    bar.SetColor(StyleColor(spell->guards ? "lane2" : "super"));
    shield.SetActive(spell->guards && !spell->icon);
    daze.SetActive(!spell->guards && !spell->icon);
    own_.Destroy();
    if (spell->icon) own_ = spell->icon->Make(icon);
  }
  Object body = ui("body"), icon = ui("icon"), shield = ui("shield"), daze = ui("daze");
  Image bar = ui("bar");
  Ref<Actor> actor_;
  Object own_;        // the icon of what does it
  double shown_ = 0;  // Spell::since
};

struct Spells : Mechanic {
  explicit Spells(const BattleRoom& room) {
    for (const Fighter& fighter : room.match->fighters) Open<SpellMark>(Object::Make("spell"))->Follow(fighter);
  }
};
const MechanicKind kSpells{"spells", [](const Match&) { return true; },
                           [](BattleRoom& room) { return std::make_unique<Spells>(room); }};

}  // namespace
}  // namespace game
