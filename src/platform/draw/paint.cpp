// Paints a list into memory as a graphics card would: textures are filtered, colours multiplied by alpha.

#include <algorithm>
#include <array>
#include <thread>

#include "platform/draw/draw.h"

namespace platform {

namespace {

using Four = std::array<uint32_t, 4>;  // r, g, b, a; a texel's up to 255, a tint's up to 256

// The colour is multiplied by its alpha here, so Blend can add it as it is. Full strength is 256
// rather than 255, because a product shifted right by 8 then gives a full texel back: 255 * 256 >>
// 8 = 255.
Four Tint(const Color& color) {
  const auto part = [](float share) { return uint32_t(std::clamp(share, 0.f, 1.f) * 256 + 0.5f); };
  return {part(color.r * color.a), part(color.g * color.a), part(color.b * color.a), part(color.a)};
}

void Blend(uint8_t* pixel, const Four& texel, const Four& tint) {
  // What the new layer leaves of the old pixel: 0 for an opaque texel with a full tint, 255 for an
  // empty one.
  const uint32_t rest = 255 - (texel[3] * tint[3] >> 8);
  for (int i = 0; i < 4; ++i) {
    // The added 128 and the high byte together divide by 255 with rounding. Pixel 255 with rest
    // 255 gives 65153, then 65407 >> 8 = 255, so an empty texel leaves the pixel as it was.
    const uint32_t old = pixel[i] * rest + 128;
    pixel[i] = uint8_t(std::min(255u, (texel[i] * tint[i] >> 8) + ((old + (old >> 8)) >> 8)));
  }
}

// One row of a texture, between two rows of its texels.
class Row {
 public:
  Row(const Texture& texture, float v) : last_(texture.Width() - 1) {
    // Texel centres lie at half numbers, hence the 0.5: with 4 rows, v = 0.5 gives y = 1.5, and
    // rows 1 and 2 are mixed half and half. Beyond the rim the outermost row goes on.
    const float y = std::clamp(v * texture.Height() - 0.5f, 0.f, float(texture.Height() - 1));
    const int top = int(y);
    low_ = uint32_t((y - top) * 256);
    upper_ = &texture.Pixels()[size_t(top) * texture.Width() * 4];
    // The last row is mixed with itself, so nothing past the texture's end is read.
    lower_ = top + 1 < texture.Height() ? upper_ + texture.Width() * 4 : upper_;
  }
  Four At(float x) const {  // in texels
    x = std::clamp(x - 0.5f, 0.f, float(last_));
    const int left = int(x);
    const auto far = uint32_t((x - left) * 256);
    const int a = left * 4, b = std::min(left + 1, last_) * 4;
    Four mixed;
    // The weights add up to 256 across and 256 down, 65536 together; 32768 rounds before the
    // shift. The largest sum fits into 32 bits.
    for (int i = 0; i < 4; ++i)
      mixed[i] = ((upper_[a + i] * (256 - far) + upper_[b + i] * far) * (256 - low_) +
                  (lower_[a + i] * (256 - far) + lower_[b + i] * far) * low_ + 32768) >>
                 16;
    return mixed;
  }

 private:
  int last_;
  uint32_t low_;
  // These point into the texture's own memory, so a Row must not outlive it.
  const uint8_t *upper_, *lower_;
};

// A band of the picture, so that several threads can paint. Here y points down.
struct Band {
  int width, top, bottom;
  float height;  // of the whole picture
  // The start of the whole picture, not of the band: Pixel counts rows from the top of the
  // picture, and Inside keeps them between top and bottom.
  uint8_t* pixels;

  struct Area {
    int x0, x1, y0, y1;
  };  // the pixels whose centres lie inside
  Area Inside(const Rect& clip, Vec2 low, Vec2 high) const {
    // The first pixel whose centre is at or past the edge. As x1 and y1 are excluded, areas that
    // meet at 2.5 share nothing: one ends before pixel 2, the other begins with it.
    const auto pixel = [](float edge) { return int(std::ceil(edge - 0.5f)); };
    return {std::max(0, pixel(std::max(clip.x, low.x))), std::min(width, pixel(std::min(clip.Right(), high.x))),
            std::max(top, pixel(height - std::min(clip.Top(), high.y))),
            std::min(bottom, pixel(height - std::max(clip.y, low.y)))};
  }
  uint8_t* Pixel(int x, int y) const { return pixels + (size_t(y) * width + x) * 4; }

  // Most of a screen: upright, and coloured from top to bottom at most.
  bool Upright(const Texture& texture, const Rect& clip, std::span<const Vertex> v) const {
    // The order must be lower left, lower right, upper right, upper right, upper left, lower left.
    // Other orders, such as a mirrored quad, return false and are painted as triangles.
    const Vertex &low = v[0], &high = v[2];
    if (v.size() < 6 || v[1].position != Vec2{high.position.x, low.position.y} ||
        v[4].position != Vec2{low.position.x, high.position.y} || v[3].position != high.position ||
        v[5].position != low.position || v[1].uv != Vec2{high.uv.x, low.uv.y} || v[1].color != low.color ||
        v[4].color != high.color || low.position.x >= high.position.x || low.position.y >= high.position.y)
      return false;
    const Vec2 size = high.position - low.position, uv = high.uv - low.uv;
    const auto [x0, x1, y0, y1] = Inside(clip, low.position, high.position);
    const float step = uv.x / size.x * texture.Width();
    const bool plain = low.color == high.color;
    Four tint = Tint(low.color);
    for (int y = y0; y < y1; ++y) {
      const float up = (height - y - 0.5f - low.position.y) / size.y;
      const auto mix = [&](float a, float b) { return a + (b - a) * up; };
      if (!plain)
        tint = Tint({mix(low.color.r, high.color.r), mix(low.color.g, high.color.g), mix(low.color.b, high.color.b),
                     mix(low.color.a, high.color.a)});
      // The height in the texture is the same all along a line, so its two rows of texels are
      // looked up once.
      const Row row(texture, low.uv.y + uv.y * up);
      const float first = low.uv.x * texture.Width() + (x0 + 0.5f - low.position.x) * step;
      // If the whole line moves by less than a hundredth of a texel, one reading serves for all
      // its pixels.
      if (std::abs(step) * (x1 - x0) < 0.01f) {
        const Four texel = row.At(first);
        for (int x = x0; x < x1; ++x) Blend(Pixel(x, y), texel, tint);
      } else {
        for (int x = x0; x < x1; ++x) Blend(Pixel(x, y), row.At(first + (x - x0) * step), tint);
      }
    }
    // True even if no pixel lies in this band, so that Paint steps over all six vertices.
    return true;
  }

  void Triangle(const Texture& texture, const Rect& clip, std::span<const Vertex> v) const {
    const Vertex *a = &v[0], *b = &v[1], *c = &v[2];
    // Seen from both its triangles an edge gives the same number, or rounding would leave gaps along it.
    const auto side = [](Vec2 from, Vec2 to, Vec2 p) {
      const bool back = from.x > to.x || (from.x == to.x && from.y > to.y);
      if (back) std::swap(from, to);
      const float distance = (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
      return back ? -distance : distance;
    };
    float area = side(a->position, b->position, c->position);
    if (area == 0) return;
    // Counter-clockwise from here on, so a point inside has no negative side number.
    if (area < 0) std::swap(b, c), area = -area;
    const Vec2 pa = a->position, pb = b->position, pc = c->position;
    // An edge that two triangles share belongs to one of them.
    const auto owns = [](Vec2 from, Vec2 to) { return to.y < from.y || (to.y == from.y && to.x < from.x); };
    // Running counter-clockwise, left edges go down and a flat top edge goes left; these own the
    // centres on them. The neighbour runs the same edge the other way, so just one of the two
    // paints it.
    const bool own_a = owns(pb, pc), own_b = owns(pc, pa), own_c = owns(pa, pb);
    const auto [x0, x1, y0, y1] = Inside(clip, {std::min({pa.x, pb.x, pc.x}), std::min({pa.y, pb.y, pc.y})},
                                         {std::max({pa.x, pb.x, pc.x}), std::max({pa.y, pb.y, pc.y})});
    for (int y = y0; y < y1; ++y)
      for (int x = x0; x < x1; ++x) {
        const Vec2 p{x + 0.5f, height - y - 0.5f};
        const float wa = side(pb, pc, p), wb = side(pc, pa, p), wc = side(pa, pb, p);
        if (wa < 0 || wb < 0 || wc < 0 || (wa == 0 && !own_a) || (wb == 0 && !own_b) || (wc == 0 && !own_c)) continue;
        // Each corner is weighed by the side number of the edge opposite. The three add up to the
        // area, so the shares add up to 1.
        const float ka = wa / area, kb = wb / area, kc = wc / area;
        const auto mix = [&](float Color::*part) {
          return a->color.*part * ka + b->color.*part * kb + c->color.*part * kc;
        };
        const Vec2 uv = a->uv * ka + b->uv * kb + c->uv * kc;
        Blend(Pixel(x, y), Row(texture, uv.y).At(uv.x * texture.Width()),
              Tint({mix(&Color::r), mix(&Color::g), mix(&Color::b), mix(&Color::a)}));
      }
  }

  void Paint(const DrawList& list) const {
    for (const Batch& batch : list.Batches()) {
      if (batch.texture->Destroyed()) continue;
      auto left = list.Vertices().subspan(batch.first, batch.count);
      // Each band walks the whole list in order, so what comes later lies on top in every band.
      // One or two vertices left at the end are dropped.
      while (left.size() >= 3) {
        const bool quad = Upright(*batch.texture, batch.clip, left);
        if (!quad) Triangle(*batch.texture, batch.clip, left);
        left = left.subspan(quad ? 6 : 3);
      }
    }
  }
};

}  // namespace

TexturePtr PaintPicture(const DrawList& list, Color background) {
  const int width = int(list.Screen().x), height = int(list.Screen().y);
  std::vector<uint8_t> pixels(size_t(width) * height * 4);
  const Four ground = Tint(background);
  // Full strength is 256, which would wrap to 0 in a byte.
  for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = uint8_t(std::min(255u, ground[i % 4]));
  const int count = std::clamp(int(std::thread::hardware_concurrency()), 1, std::max(1, height / 64));
  std::vector<std::jthread> threads;
  for (int i = 0; i < count; ++i) {
    // Neighbouring bands use the same division, so no row is lost or painted twice: 200 rows in 3
    // bands give 0 to 66, 66 to 133 and 133 to 200.
    const Band band{width, height * i / count, height * (i + 1) / count, float(height), pixels.data()};
    // The band is copied because it ends with this turn of the loop. The last one is painted on
    // the calling thread.
    if (i + 1 < count) threads.emplace_back([&list, band] { band.Paint(list); });
    else band.Paint(list);
  }
  // This has to come before the pixels are moved away, since the threads write into them.
  threads.clear();  // waits for them
  return std::make_shared<Texture>(width, height, std::move(pixels));
}

}  // namespace platform
