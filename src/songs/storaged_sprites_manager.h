#pragma once
// Pictures of songs and stories, from the server into images. An image shows the last picture that was asked for it,
// whichever arrives first.

#include "models/stage.h"
#include "platform/ui/widgets.h"

namespace game {

struct StoragedSpritesManager {
  // The image is hidden until its picture is there, and the placeholder after it.
  static void LoadTexture(Image image, const StageMetaModel& stage, Object placeholder = {});
  static void LoadStoryCover(Image image, const CoverModel& cover, Object placeholder = {});

  // Any picture, fitted into a box unless that is empty. `finished` hears whether it arrived; not when another one was
  // asked for meanwhile, nor without an address.
  static void LoadTextureCommon(Image image, const CoverModel& cover, std::function<void(bool)> finished = {},
                                Vec2 box = {});
  static Task<TexturePtr> LoadTextureAsync(CoverModel cover);  // none when there is no picture
  static void SizeAdjustment(Image image, Vec2 picture, Vec2 box);
};

}  // namespace game
