#pragma once
// Pictures from the server, shown in images. An image shows the last picture that was asked for it, whichever arrives
// first.

#include "models/stage.h"
#include "platform/ui/widgets.h"

namespace game {

struct Pictures {
  // The image is hidden until its picture is there, and the placeholder after it.
  static void Show(Image image, const CoverModel& cover, Object placeholder = {});

  // Fitted into a box unless that is empty. `finished` hears whether it arrived; not when another one was asked for
  // meanwhile, nor without an address.
  static void Load(Image image, const CoverModel& cover, std::function<void(bool)> finished = {}, Vec2 box = {});
  static Task<TexturePtr> Load(CoverModel cover);  // none when there is no picture
  static void Fit(Image image, Vec2 picture, Vec2 box);
};

}  // namespace game
