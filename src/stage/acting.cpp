#include "stage/acting.h"

namespace game {
namespace {

constexpr int kInFront = 10;  // of the singer and all that he wears

}  // namespace

Acting::Acting(RoleDecorContainer& singer, const StageEffect& effect, const How& how)
    : singer_(&singer), hidden_(how.attacks && effect.hide_attacker) {
  RoleDecorRolePart& role = *singer.GetRolePart();
  if (hidden_) role.object.SetActive(false);
  else if (how.moves)
    moves_ = role.moves->Begin(how.attacks ? BaseEffectConfig() : effect.untouched, how.moves, how.trigger);
  object = effect.Make(singer.object, how.left, how.attacks, how.silent);
  object.SetWorldPosition(role.ContentGameObject.WorldPosition());
  object.SetPosition(object.Position() + Vec2{0, -how.lower});
  object.SetSorting(kInFront);
}

Acting::~Acting() {
  object.Destroy();
  if (!singer_) return;
  RoleDecorRolePart& role = *singer_->GetRolePart();
  if (hidden_) role.object.SetActive(true);
  role.moves->End(moves_);
}

bool Acting::Ended() const {
  const Animator effect(MovingPart(object));
  const bool shown = !effect.part() || effect.Time() >= 1;
  return !singer_ || (shown && singer_->GetRolePart()->moves->Ended(moves_));
}

}  // namespace game
