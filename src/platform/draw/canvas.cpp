#include "platform/draw/canvas.h"

#include <algorithm>
#include <cstring>

namespace platform {
namespace {

// r, g, b, a; a texel's up to 255, a tint's up to 256. All four are reckoned at once.
using Four = uint16_t __attribute__((vector_size(8)));
using Bytes = uint8_t __attribute__((vector_size(4)));

Four Load(const uint8_t* pixel) {
  Bytes bytes;
  std::memcpy(&bytes, pixel, sizeof(bytes));
  return __builtin_convertvector(bytes, Four);
}
void Store(uint8_t* pixel, Four color) {
  const Bytes bytes = __builtin_convertvector(color, Bytes);
  std::memcpy(pixel, &bytes, sizeof(bytes));
}

Four Tint(const Color& color) {
  const auto part = [](float share) { return uint16_t(std::clamp(share, 0.f, 1.f) * 256 + 0.5f); };
  return {part(color.r * color.a), part(color.g * color.a), part(color.b * color.a), part(color.a)};
}

void Blend(uint8_t* pixel, Four texel, Four tint) {
  const Four color = texel * tint >> 8;
  if (color[3] == 0) return;
  if (color[3] == 255) return Store(pixel, color);
  const uint16_t rest = 255 - color[3];
  const Four old = Load(pixel) * rest + 128, sum = color + ((old + (old >> 8)) >> 8);
  Store(pixel, sum > 255 ? Four{255, 255, 255, 255} : sum);
}

// One row of a texture, between two rows of its texels.
class Row {
 public:
  Row(const Texture& texture, float v) : last_(texture.Width() - 1) {
    const float y = std::clamp(v * texture.Height() - 0.5f, 0.f, float(texture.Height() - 1));
    const int top = int(y);
    low_ = uint16_t((y - top) * 256);
    upper_ = &texture.Pixels()[size_t(top) * texture.Width() * 4];
    lower_ = top + 1 < texture.Height() ? upper_ + texture.Width() * 4 : upper_;
  }
  Four At(float x) const {  // in texels
    x = std::clamp(x - 0.5f, 0.f, float(last_));
    const int left = int(x);
    const auto far = uint16_t((x - left) * 256);
    const int a = left * 4, b = std::min(left + 1, last_) * 4;
    const auto mix = [](Four near, Four far, uint16_t share) {
      return (near * uint16_t(256 - share) + far * share + 128) >> 8;
    };
    const Four upper = mix(Load(upper_ + a), Load(upper_ + b), far);
    return low_ == 0 ? upper : mix(upper, mix(Load(lower_ + a), Load(lower_ + b), far), low_);
  }

 private:
  int last_;
  uint16_t low_;
  const uint8_t *upper_, *lower_;
};

uint8_t* Pixel(const Canvas& canvas, int x, int y) { return canvas.pixels + (size_t(y) * canvas.width + x) * 4; }

void PaintQuad(const Canvas& canvas, const Texture& texture, const Rect& clip, const Vertex& low, const Vertex& high) {
  const Vec2 size = high.position - low.position, uv = high.uv - low.uv;
  const auto [x0, x1, y0, y1] = canvas.Inside(clip, low.position, high.position);
  const float step = uv.x / size.x * texture.Width();
  for (int y = y0; y < y1; ++y) {
    const float up = (canvas.height - y - 0.5f - low.position.y) / size.y;
    const Four tint = Tint(low.color == high.color ? low.color : Mix(low.color, high.color, up));
    const Row row(texture, low.uv.y + uv.y * up);
    const float first = low.uv.x * texture.Width() + (x0 + 0.5f - low.position.x) * step;
    uint8_t* pixel = Pixel(canvas, x0, y);
    if (std::abs(step) * (x1 - x0) < 0.01f) {
      const Four texel = row.At(first);
      for (int x = x0; x < x1; ++x, pixel += 4) Blend(pixel, texel, tint);
    } else {
      for (int x = x0; x < x1; ++x, pixel += 4) Blend(pixel, row.At(first + (x - x0) * step), tint);
    }
  }
}

// How far a point lies to the left of an edge. Seen from both its triangles an edge gives the same number, or rounding
// would leave gaps along it.
float Side(Vec2 from, Vec2 to, Vec2 p) {
  const bool back = from.x > to.x || (from.x == to.x && from.y > to.y);
  if (back) std::swap(from, to);
  const float distance = (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
  return back ? -distance : distance;
}

struct Edge {
  Vec2 from, to;
  // An edge that two triangles share belongs to one of them.
  bool owns = to.y < from.y || (to.y == from.y && to.x < from.x);
  bool Outside(float side) const { return side < 0 || (side == 0 && !owns); }

  // Leaves of a row what can lie on the inner side, and a pixel more.
  void Narrow(float y, int& first, int& end) const {
    const float step = from.y - to.y;
    if (step == 0) return;
    const float crossing = std::clamp(-Side(from, to, {0.5f, y}) / step, -1e6f, 1e6f);
    if (step > 0) first = std::max(first, int(crossing) - 1);
    else end = std::min(end, int(crossing) + 2);
  }
};

void PaintTriangle(const Canvas& canvas, const Texture& texture, const Rect& clip, const Vertex* a, const Vertex* b,
                   const Vertex* c) {
  float size = Side(a->position, b->position, c->position);
  if (size == 0) return;
  if (size < 0) {
    std::swap(b, c);
    size = -size;
  }
  const Vec2 pa = a->position, pb = b->position, pc = c->position;
  const Edge edges[] = {{pb, pc}, {pc, pa}, {pa, pb}};
  const auto [x0, x1, y0, y1] = canvas.Inside(clip, {std::min({pa.x, pb.x, pc.x}), std::min({pa.y, pb.y, pc.y})},
                                              {std::max({pa.x, pb.x, pc.x}), std::max({pa.y, pb.y, pc.y})});
  const bool plain = a->color == b->color && b->color == c->color, flat = a->uv == b->uv && b->uv == c->uv;
  Four tint = Tint(a->color), texel = Row(texture, a->uv.y).At(a->uv.x * texture.Width());
  for (int y = y0; y < y1; ++y) {
    int first = x0, end = x1;
    for (const Edge& edge : edges) edge.Narrow(canvas.height - y - 0.5f, first, end);
    for (int x = first; x < end; ++x) {
      const Vec2 p{x + 0.5f, canvas.height - y - 0.5f};
      const float wa = Side(pb, pc, p), wb = Side(pc, pa, p), wc = Side(pa, pb, p);
      if (edges[0].Outside(wa) || edges[1].Outside(wb) || edges[2].Outside(wc)) continue;
      const float ka = wa / size, kb = wb / size, kc = wc / size;
      if (!plain) {
        const auto mix = [&](float Color::* part) {
          return a->color.*part * ka + b->color.*part * kb + c->color.*part * kc;
        };
        tint = Tint({mix(&Color::r), mix(&Color::g), mix(&Color::b), mix(&Color::a)});
      }
      if (!flat) {
        const Vec2 uv = a->uv * ka + b->uv * kb + c->uv * kc;
        texel = Row(texture, uv.y).At(uv.x * texture.Width());
      }
      Blend(Pixel(canvas, x, y), texel, tint);
    }
  }
}

}  // namespace

PixelArea Canvas::Inside(const Rect& clip, Vec2 low, Vec2 high) const {
  const auto pixel = [](float edge) { return int(std::ceil(edge - 0.5f)); };
  const auto whole = float(height);
  return {std::max(area.x0, pixel(std::max(clip.x, low.x))), std::min(area.x1, pixel(std::min(clip.Right(), high.x))),
          std::max(area.y0, pixel(whole - std::min(clip.Top(), high.y))),
          std::min(area.y1, pixel(whole - std::max(clip.y, low.y)))};
}

void Canvas::Fill(Color color) const {
  const Four tint = Tint(color), filled = tint > 255 ? Four{255, 255, 255, 255} : tint;
  for (int y = area.y0; y < area.y1; ++y)
    for (int x = area.x0; x < area.x1; ++x) Store(Pixel(*this, x, y), filled);
}

void Canvas::Paint(const Texture& texture, const Rect& clip, std::span<const Vertex> corners) const {
  if (corners.size() == 6) PaintQuad(*this, texture, clip, corners[0], corners[2]);
  else PaintTriangle(*this, texture, clip, &corners[0], &corners[1], &corners[2]);
}

bool BeginsWithQuad(std::span<const Vertex> v) {
  if (v.size() < 6) return false;
  const Vertex &low = v[0], &high = v[2];
  return v[1].position == Vec2{high.position.x, low.position.y} &&
         v[4].position == Vec2{low.position.x, high.position.y} && v[3].position == high.position &&
         v[5].position == low.position && v[1].uv == Vec2{high.uv.x, low.uv.y} && v[1].color == low.color &&
         v[4].color == high.color && low.position.x < high.position.x && low.position.y < high.position.y;
}

}  // namespace platform
