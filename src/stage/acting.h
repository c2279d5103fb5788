#pragma once
// One effect on one singer, from its first moment on. When it closes, however it ends, the singer is himself again. A later
// one that moves him takes over.
//
//   const Acting arrival(*singer, *effect, {.moves = effect->victim, .trigger = "entry_left", .left = true});
//   co_await Until([&] { return arrival.Ended(); });

#include "stage/role_decor_container.h"
#include "stage/stage_effect.h"

namespace game {

class Acting {
 public:
  struct How {
    AnimatorControllerPtr moves;  // of the singer, who takes off what he wears; none: he goes on as he was
    const char* trigger = "ShowEffect";
    bool left = false, attacks = false;  // attacks: shows the effect's own object, not the victim's
    bool silent = false;
    float lower = 0;  // how much the effect is, for a low head
  };
  Acting(RoleDecorContainer& singer, const StageEffect& effect, const How& how);
  ~Acting();
  Acting(const Acting&) = delete;
  bool Ended() const;
  Object object;  // stands where the singer does; none, when the effect has none

 private:
  Ref<RoleDecorContainer> singer_;
  const bool hidden_;
  int moves_ = 0;  // their number; 0: none
};

}  // namespace game
