#pragma once
// One effect on one singer, from its first moment on. When it closes, however it ends, the singer is himself again.
//
//   const Acting arrival(*singer, *effect, {.moves = effect->victim, .trigger = "entry_left", .left = true});
//   co_await Until([&] { return arrival.Ended(); });

#include "stage/role_decor_container.h"
#include "stage/stage_effect.h"

namespace game {

class Acting {
 public:
  struct How {
    AnimatorControllerPtr moves;  // of the singer
    const char* trigger = "ShowEffect";
    bool left = false, attacks = false;  // attacks: shows the effect's own object, not the victim's
  };
  Acting(RoleDecorContainer& singer, const StageEffect& effect, const How& how);
  ~Acting();
  Acting(const Acting&) = delete;
  bool Ended() const;
  Object object;  // none, when the effect has none

 private:
  Ref<RoleDecorRolePart> role_;
};

}  // namespace game
