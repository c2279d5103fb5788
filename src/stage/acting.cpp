#include "stage/acting.h"

namespace game {
namespace {

constexpr int kInFront = 10;  // of the singer and all that he wears

}  // namespace

Acting::Acting(RoleDecorContainer& singer, const StageEffect& effect, const How& how) : role_(singer.GetRolePart()) {
  role_->InitRoleEntryAnim(effect.untouched, how.moves, true, true);
  object = effect.Make(role_->object, how.left, how.attacks);
  object.SetPosition(role_->ContentGameObject.Position());
  object.SetSorting(kInFront);
  role_->PlayRoleEntryAnim(how.trigger);
}
Acting::~Acting() {
  object.Destroy();
  if (role_) role_->HideAndResetEffect();
}
bool Acting::Ended() const {
  const Animator moves(MovingPart(object));
  return !role_ || ((!moves.part() || moves.Time() >= 1) && role_->RoleEntryAnimEnded());
}

}  // namespace game
