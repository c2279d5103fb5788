#pragma once
// Turns a character round with all that it wears, and puts it on the skateboard of its season.

#include <string>

#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace game {
class RoleDecorContainer;

class RoleDecorMirrorPresenter : public Component {
 public:
  std::string objTag;  // of the character's template; one tagged "ParkourFixed" is never turned

  // At the end of the frame.
  Task<> SetDecorMirrorWithEffect(bool changed, RoleDecorContainer& container, bool is_bf);
  void SetMirrorIfNeed(RoleDecorContainer& container, bool is_bf) {
    SetDecorMirrorWithEffect(hasChanged_, container, is_bf);
  }

  void RefreshSkateboard(int rank);  // one without a board: none
  void SetSkateboardActive(bool active) { skateboard_.SetActive(active); }
  void SetSpeedUpActive(bool active);

 private:
  Object skateboard_;  // made for the first rank
  bool hasChanged_ = false;
};

}  // namespace game
