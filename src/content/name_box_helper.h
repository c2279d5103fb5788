#pragma once
// The borders around players' names.

#include "models/user.h"
#include "platform/run/task.h"

namespace game {

struct NameBoxHelper {
  // Stretches to any name. None when the box has no picture, or when it doesn't arrive.
  static platform::Task<platform::SpritePtr> LoadBorderTexture(BoxModel box);
};

}  // namespace game
