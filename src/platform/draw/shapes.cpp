#include <algorithm>
#include <map>
#include <tuple>

#include "platform/draw/atlas.h"

namespace platform {

namespace {

constexpr float kLargest = 512;  // drawing more pixels takes long, and nobody sees the difference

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
    case Triangle: return {{0, 0.85f}, {0.95f, -0.75f}, {-0.95f, -0.75f}};
    case Arrow: return {{-0.3f, 0.8f}, {0.5f, 0}, {-0.3f, -0.8f}, {-0.52f, -0.58f}, {0.06f, 0}, {-0.52f, 0.58f}};
    case Diamond: return {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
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
    default: return {};
  }
}

SpritePtr Draw(const Shape& shape, float size) {
  using enum Shape::Kind;
  const bool shadow = shape.kind == Shadow, sliced = shape.kind == Box || shadow;
  const float border =
      sliced ? std::ceil(shadow ? shape.corner + shape.line : std::max(shape.corner, shape.line)) + 1 : 0;
  const float margin = shadow ? std::ceil(shape.line) : shape.kind != Glow;
  const float inner = sliced ? border * 2 + 2 : std::max(4.f, std::ceil(size)), half = inner / 2;
  const int pixels = int(inner + margin * 2);
  const bool pointed = shape.kind == Star || shape.kind == Triangle || shape.kind == Diamond;
  const float rounding = half * (pointed ? 0.1f : 0.06f);
  const float line = shape.kind == Ring && shape.line == 0 ? size / 10 : shape.line;
  auto corners = Corners(shape.kind);
  for (Vec2& corner : corners) corner = corner * (half - rounding);

  const auto distance = [&](Vec2 p) {
    switch (shape.kind) {
      case Box:
      case Shadow: return ToBox(p, {half, half}, shape.corner);
      case Circle:
      case Ring: return p.Length() - half;
      case Heart: return ToHeart(p * (0.62f / half) + Vec2{0, 0.54f}) * half / 0.62f;
      default: return ToPolygon(p, corners) - rounding;
    }
  };
  const auto cover = [&](Vec2 p) {
    if (shape.kind == Glow) {
      const float near = std::max(0.f, 1 - p.Length() / half);
      return near * near * (3 - 2 * near);
    }
    const float d = distance(p);
    if (shadow) {
      const float near = std::clamp(0.5f - d / (2 * std::max(1.f, shape.line)), 0.f, 1.f);
      return near * near * (3 - 2 * near);
    }
    return std::clamp(0.5f - (line > 0 ? std::abs(d + line / 2) - line / 2 : d), 0.f, 1.f);
  };

  std::vector<uint8_t> alpha;
  for (int row = 0; row < pixels; ++row)
    for (int column = 0; column < pixels; ++column)
      alpha.push_back(uint8_t(std::lround(cover({column + 0.5f - pixels / 2.f, pixels / 2.f - row - 0.5f}) * 255)));
  const AtlasPlace place = AddToAtlas(pixels, pixels, alpha);
  auto sprite = std::make_shared<Sprite>();
  sprite->texture = place.texture;
  sprite->rect = {place.area.x + margin, float(place.texture->Height() - place.area.y - pixels) + margin, inner, inner};
  sprite->border = {border, border, border, border};
  sprite->margin = margin;
  sprite->shape = shape;
  return sprite;
}

}  // namespace

SpritePtr ShapeSprite(const Shape& wanted, float size) {
  const Shape shape{wanted.kind, std::clamp(wanted.corner, 0.f, kLargest), std::clamp(wanted.line, 0.f, kLargest / 4)};
  static std::map<std::tuple<Shape::Kind, float, float, float>, SpritePtr> sprites;
  static int age = 0;
  if (age != AtlasAge()) sprites.clear();
  age = AtlasAge();
  const bool sliced = shape.kind == Shape::Kind::Box || shape.kind == Shape::Kind::Shadow;
  size = sliced ? 0 : std::min(size, kLargest);
  SpritePtr& sprite = sprites[{shape.kind, shape.corner, shape.line, size}];
  if (!sprite) sprite = Draw(shape, size);
  return sprite;
}

const Sprite& SharpShape(const Sprite& sprite, float pixels) {
  if (sprite.border.left > 0 || sprite.shape->kind == Shape::Kind::Glow) return sprite;
  const float size = sprite.rect.h;
  const float k = std::exp2(std::round(std::log2(std::clamp(pixels, 8.f, kLargest) / size) * 2) / 2);
  return k == 1 ? sprite
                : *ShapeSprite({sprite.shape->kind, sprite.shape->corner * k, sprite.shape->line * k}, size * k);
}

}  // namespace platform
