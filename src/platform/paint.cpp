// Paints a list into memory as a graphics card would: textures are filtered, colours multiplied by alpha.

#include <algorithm>
#include <array>

#include "platform/draw.h"

namespace platform {

namespace {

using Four = std::array<float, 4>;

Four Texel(const Texture& texture, int x, int y) {
  x = std::clamp(x, 0, texture.Width() - 1);
  y = std::clamp(y, 0, texture.Height() - 1);
  const uint8_t* pixel = &texture.Pixels()[(size_t(y) * texture.Width() + x) * 4];
  return {float(pixel[0]), float(pixel[1]), float(pixel[2]), float(pixel[3])};
}

Four Sample(const Texture& texture, Vec2 uv) {
  const float x = uv.x * texture.Width() - 0.5f, y = uv.y * texture.Height() - 0.5f;
  const int left = int(std::floor(x)), top = int(std::floor(y));
  const float right = x - left, low = y - top;
  const Four a = Texel(texture, left, top), b = Texel(texture, left + 1, top), c = Texel(texture, left, top + 1),
             d = Texel(texture, left + 1, top + 1);
  Four mixed;
  for (int i = 0; i < 4; ++i)
    mixed[i] = (a[i] * (1 - right) + b[i] * right) * (1 - low) + (c[i] * (1 - right) + d[i] * right) * low;
  return mixed;
}

struct Canvas {
  int width, height;
  std::vector<uint8_t> pixels;

  void Triangle(const Texture& texture, const Rect& clip, std::span<const Vertex> corners) {
    // y down from here on
    const auto point = [&](const Vertex& v) { return Vec2{v.position.x, float(height) - v.position.y}; };
    const Vertex *va = &corners[0], *vb = &corners[1], *vc = &corners[2];
    Vec2 a = point(*va), b = point(*vb), c = point(*vc);
    float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (area == 0) return;
    if (area < 0) std::swap(vb, vc), std::swap(b, c), area = -area;

    const int x0 = std::max(0, int(std::floor(std::max(clip.x, std::min({a.x, b.x, c.x}))))),
              x1 = std::min(width, int(std::ceil(std::min(clip.Right(), std::max({a.x, b.x, c.x}))))),
              y0 = std::max(0, int(std::floor(std::max(height - clip.Top(), std::min({a.y, b.y, c.y}))))),
              y1 = std::min(height, int(std::ceil(std::min(height - clip.y, std::max({a.y, b.y, c.y})))));
    // An edge that two triangles share belongs to one of them.
    const auto side = [](Vec2 from, Vec2 to, Vec2 p) {
      return (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
    };
    const auto owns = [](Vec2 from, Vec2 to) { return to.y < from.y || (to.y == from.y && to.x > from.x); };
    const bool own_a = owns(b, c), own_b = owns(c, a), own_c = owns(a, b);
    for (int y = y0; y < y1; ++y)
      for (int x = x0; x < x1; ++x) {
        const Vec2 p{x + 0.5f, y + 0.5f};
        const float wa = side(b, c, p), wb = side(c, a, p), wc = side(a, b, p);
        if (wa < 0 || wb < 0 || wc < 0 || (wa == 0 && !own_a) || (wb == 0 && !own_b) || (wc == 0 && !own_c)) continue;
        const float ka = wa / area, kb = wb / area, kc = wc / area;
        const auto mix = [&](float va, float vb, float vc) { return va * ka + vb * kb + vc * kc; };
        const float alpha = mix(va->color.a, vb->color.a, vc->color.a);
        const Four texel = Sample(texture, va->uv * ka + vb->uv * kb + vc->uv * kc);
        const Four tint{mix(va->color.r * va->color.a, vb->color.r * vb->color.a, vc->color.r * vc->color.a),
                        mix(va->color.g * va->color.a, vb->color.g * vb->color.a, vc->color.g * vc->color.a),
                        mix(va->color.b * va->color.a, vb->color.b * vb->color.a, vc->color.b * vc->color.a), alpha};
        uint8_t* pixel = &pixels[(size_t(y) * width + x) * 4];
        const float rest = 1 - texel[3] * alpha / 255;
        for (int i = 0; i < 4; ++i) pixel[i] = uint8_t(std::min(255.f, texel[i] * tint[i] + pixel[i] * rest + 0.5f));
      }
  }
};

}  // namespace

TexturePtr PaintPicture(const DrawList& list, Color background) {
  Canvas canvas{int(list.Screen().x), int(list.Screen().y), {}};
  canvas.pixels.resize(size_t(canvas.width) * canvas.height * 4);
  const float ground[] = {background.r * background.a, background.g * background.a, background.b * background.a,
                          background.a};
  for (size_t i = 0; i < canvas.pixels.size(); ++i) canvas.pixels[i] = uint8_t(std::lround(ground[i % 4] * 255));
  for (const Batch& batch : list.Batches()) {
    if (batch.texture->Destroyed()) continue;
    for (uint32_t i = 0; i + 2 < batch.count; i += 3)
      canvas.Triangle(*batch.texture, batch.clip, list.Vertices().subspan(batch.first + i, 3));
  }
  return std::make_shared<Texture>(canvas.width, canvas.height, std::move(canvas.pixels));
}

}  // namespace platform
