#include "content/name_box_helper.h"

#include "content/web_cache.h"
#include "foundation/result.h"

namespace game {

Task<SpritePtr> NameBoxHelper::LoadBorderTexture(BoxModel box) {
  const std::string url = box.boxImage ? box.boxImage->URL() : "";
  if (url.empty()) co_return nullptr;
  const TexturePtr picture = (co_await Caught(WebCacher::Load(url))).OrDefault();
  if (!picture) co_return nullptr;
  co_return std::make_shared<Sprite>(Sprite{.texture = picture, .border = box.GetBorderWithDefault()});
}

}  // namespace game
