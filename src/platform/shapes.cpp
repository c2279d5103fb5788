#include <algorithm>
#include <map>
#include <tuple>

#include "platform/atlas.h"

namespace platform {

namespace {

// Distances to the edge of a shape, negative inside, in pixels. The shape's centre is the origin, y up.
float ToBox(Vec2 p, Vec2 half, float corner) {
  const Vec2 q{std::abs(p.x) - half.x + corner, std::abs(p.y) - half.y + corner};
  return Vec2{std::max(q.x, 0.f), std::max(q.y, 0.f)}.Length() + std::min(std::max(q.x, q.y), 0.f) - corner;
}

float ToPolygon(Vec2 p, std::span<const Vec2> corners) {
  float nearest = 1e9f;
  bool inside = false;
  for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
    const Vec2 a = corners[i], edge = corners[j] - a, to = p - a;
    const float along = std::clamp((to.x * edge.x + to.y * edge.y) / (edge.x * edge.x + edge.y * edge.y), 0.f, 1.f);
    nearest = std::min(nearest, (to - edge * along).Length());
    if ((a.y > p.y) != (corners[j].y > p.y) && p.x < a.x + edge.x * (p.y - a.y) / edge.y) inside = !inside;
  }
  return inside ? -nearest : nearest;
}

float ToHeart(Vec2 p) {  // of height 1, standing on the origin
  p.x = std::abs(p.x);
  if (p.x + p.y > 1) return (p - Vec2{0.25f, 0.75f}).Length() - std::sqrt(2.f) / 4;
  const float m = std::max(p.x + p.y, 0.f) / 2;
  const float d = std::min((p - Vec2{0, 1}).Length(), (p - Vec2{m, m}).Length());
  return p.x > p.y ? d : -d;
}

// Corners in a square from -1 to 1; the edge is rounded by a share of the size.
std::vector<Vec2> Corners(Shape::Kind kind) {
  using enum Shape::Kind;
  std::vector<Vec2> corners;
  switch (kind) {
    case Triangle:
      return {{0, 0.85f}, {0.95f, -0.75f}, {-0.95f, -0.75f}};
    case Arrow:
      return {{-0.3f, 0.8f}, {0.5f, 0}, {-0.3f, -0.8f}, {-0.52f, -0.58f}, {0.06f, 0}, {-0.52f, 0.58f}};
    case Diamond:
      return {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    case Cross:
      for (const Vec2 p : {Vec2{0, 0.22f},
                           {0.62f, 0.84f},
                           {0.84f, 0.62f},
                           {0.22f, 0},
                           {0.84f, -0.62f},
                           {0.62f, -0.84f},
                           {0, -0.22f},
                           {-0.62f, -0.84f},
                           {-0.84f, -0.62f},
                           {-0.22f, 0},
                           {-0.84f, 0.62f},
                           {-0.62f, 0.84f}})
        corners.push_back(p);
      return corners;
    case Star:
      for (int i = 0; i < 10; ++i) {
        const float turn = i * std::numbers::pi_v<float> / 5, far = i % 2 ? 0.48f : 1;
        corners.push_back({std::sin(turn) * far, std::cos(turn) * far - 0.05f});
      }
      return corners;
    default:
      return {};
  }
}

struct Drawn {
  AtlasPlace place;
  float border;
};

Drawn Draw(const Shape& shape, float size) {
  using enum Shape::Kind;
  const bool box = shape.kind == Box;
  const float border = std::ceil(std::max(shape.corner, shape.line)) + 1;
  const int pixels = box ? int(border) * 2 + 2 : std::clamp(int(std::ceil(size)), 4, 1024);
  const float half = pixels / 2.f, edge = half - (box ? 0 : 1);
  const float rounding =
      shape.kind == Star || shape.kind == Triangle || shape.kind == Diamond ? half * 0.1f : half * 0.06f;
  auto corners = Corners(shape.kind);
  for (Vec2& corner : corners) corner = corner * (edge - rounding);
  const float line = shape.kind == Ring && shape.line == 0 ? size / 10 : shape.line;

  std::vector<uint8_t> alpha(size_t(pixels) * pixels);
  for (int row = 0; row < pixels; ++row)
    for (int column = 0; column < pixels; ++column) {
      const Vec2 p{column + 0.5f - half, half - row - 0.5f};
      float cover;
      if (shape.kind == Glow) {
        const float near = std::max(0.f, 1 - p.Length() / half);
        cover = near * near * (3 - 2 * near) * near;
      } else {
        float distance = box                                          ? ToBox(p, {half, half}, shape.corner)
                         : shape.kind == Circle || shape.kind == Ring ? p.Length() - edge
                         : shape.kind == Heart ? ToHeart(p * (0.62f / edge) + Vec2{0, 0.54f}) * edge / 0.62f
                                               : ToPolygon(p, corners) - rounding;
        if (line > 0) distance = std::abs(distance + line / 2) - line / 2;
        cover = std::clamp(0.5f - distance, 0.f, 1.f);
      }
      alpha[size_t(row) * pixels + column] = uint8_t(std::lround(cover * 255));
    }
  return {AddToAtlas(pixels, pixels, alpha), box ? border : 0};
}

}  // namespace

SpritePtr ShapeSprite(const Shape& shape, float size) {
  static std::map<std::tuple<Shape::Kind, float, float, float>, SpritePtr> sprites;
  SpritePtr& sprite = sprites[{shape.kind, shape.corner, shape.line, shape.kind == Shape::Kind::Box ? 0 : size}];
  if (sprite) return sprite;
  const Drawn drawn = Draw(shape, size);
  const auto& area = drawn.place.area;
  auto made = std::make_shared<Sprite>();
  made->texture = drawn.place.texture;
  made->rect = {float(area.x), float(made->texture->Height() - area.y - area.h), float(area.w), float(area.h)};
  made->border = {drawn.border, drawn.border, drawn.border, drawn.border};
  return sprite = made;
}

}  // namespace platform
