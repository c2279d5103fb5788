#pragma once
// Letters and shapes lie side by side in few large textures, so that a whole screen is painted in few batches.

#include "platform/draw/draw.h"

namespace platform {

struct AtlasPlace {
  TexturePtr texture;
  Texture::Area area;
  Rect Uv() const;  // from the lower left corner
};
// White, with this alpha. No texture when it is larger than a page.
AtlasPlace AddToAtlas(int width, int height, std::span<const uint8_t> alpha);

// After many changes of size most letters are out of use: true once in a while, and a new atlas begins.
bool RenewAtlas();
int AtlasAge();  // how many there were before: who keeps pictures of an old one keeps its textures

// Every atlas texture has a white spot at this point. The preferred texture serves when it is one of them.
inline constexpr Vec2 kWhiteUv{2.f / 2048, 2.f / 2048};
const TexturePtr& WhiteTexture(const TexturePtr& preferred);

// The same shape, drawn for about this many pixels.
const Sprite& SharpShape(const Sprite& sprite, float pixels);

}  // namespace platform
