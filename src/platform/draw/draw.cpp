#include "platform/draw/draw.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>

#include "platform/draw/atlas.h"

namespace platform {

// --- textures and sprites ---

static uint64_t NextTextureId() {
  static std::atomic<uint64_t> last{0};
  return ++last;
}

Texture::Texture(int width, int height, std::vector<uint8_t> pixels)
    : width_(width), height_(height), pixels_(std::move(pixels)), id_(NextTextureId()) {
  pixels_.resize(size_t(width) * height * 4);
}

void Texture::Destroy() {
  pixels_ = {};
  half_ = nullptr;
}

const TexturePtr& Texture::Half() const {
  if (half_) return half_;
  const int width = std::max(1, width_ / 2), height = std::max(1, height_ / 2);
  const size_t right = width_ > 1 ? 4 : 0, below = height_ > 1 ? size_t(width_) * 4 : 0;
  std::vector<uint8_t> pixels(size_t(width) * height * 4);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width * 4; ++x) {
      const uint8_t* from = &pixels_[size_t(y) * 2 * below + size_t(x / 4) * 2 * right + x % 4];
      pixels[size_t(y) * width * 4 + x] = uint8_t((from[0] + from[right] + from[below] + from[below + right] + 2) / 4);
    }
  return half_ = std::make_shared<Texture>(width, height, std::move(pixels));
}

void Texture::Write(Area area, std::span<const uint8_t> pixels) {
  for (int row = 0; row < area.h; ++row)
    std::memcpy(&pixels_[(size_t(area.y + row) * width_ + area.x) * 4], &pixels[size_t(row) * area.w * 4], area.w * 4);
  changes_.push_back(area);
}

Vec2 Sprite::Size() const {
  if (rect.w > 0) return rect.Size();
  return texture ? Vec2{float(texture->Width()), float(texture->Height())} : Vec2{};
}

// The sprite's place in its texture, in shares, with or without the margin around it.
static Rect Uv(const Sprite& sprite, float margin = 0) {
  if (sprite.rect.w <= 0 || !sprite.texture) return {0, 0, 1, 1};
  const float x = 1.f / sprite.texture->Width(), y = 1.f / sprite.texture->Height();
  const Rect& rect = sprite.rect;
  return {(rect.x - margin) * x, (rect.y - margin) * y, (rect.w + 2 * margin) * x, (rect.h + 2 * margin) * y};
}

// A picture that is drawn far smaller than it is would flicker: a smaller copy takes its place.
static const TexturePtr& Fitting(const Sprite& sprite, float pixels_across) {
  const TexturePtr* texture = &sprite.texture;
  const bool picture = sprite.rect.w <= 0 && !sprite.shape && (*texture)->Changes().empty() && !(*texture)->Destroyed();
  while (picture && pixels_across > 0 && float((*texture)->Width()) >= 2 * pixels_across && (*texture)->Width() > 1)
    texture = &(*texture)->Half();
  return *texture;
}

// --- the list ---

static constexpr uint16_t kQuad[] = {0, 1, 2, 2, 3, 0};  // from the lower left corner on

void DrawList::Start(Vec2 screen) {
  screen_ = screen;
  vertices_.clear();
  corners_.clear();
  batches_.clear();
  clips_.assign(1, Rect{0, 0, screen.x, screen.y});
}

void DrawList::PushClip(Rect screen_rect) { clips_.push_back(Common(screen_rect, clips_.back())); }
void DrawList::PopClip() { clips_.pop_back(); }

std::span<Vertex> DrawList::Add(const TexturePtr& texture, const Rect& clip, std::span<const Vertex> vertices,
                                std::span<const uint16_t> corners) {
  if (batches_.empty() || batches_.back().texture != texture || !(batches_.back().clip == clip))
    batches_.push_back({texture, clip, uint32_t(vertices_.size()), uint32_t(corners_.size())});
  Batch& batch = batches_.back();
  const size_t before = corners_.size();
  corners_.resize(before + corners.size());
  std::ranges::transform(corners, &corners_[before],
                         [first = int(batch.vertex_count)](uint16_t corner) { return first + corner; });
  vertices_.insert(vertices_.end(), vertices.begin(), vertices.end());
  batch.vertex_count += uint32_t(vertices.size());
  batch.corner_count += uint32_t(corners.size());
  const std::span added = std::span(vertices_).last(vertices.size());
  if (tone != Tone())
    for (Vertex& vertex : added) vertex.color = tone(vertex.color);
  return added;
}

// Upright quads are cut to the clip here: only turned ones that cross its edge need a batch of their own.
void DrawList::Quad(const TexturePtr& texture, const Transform& at, Rect place, Rect uv, Color color, Lower lower) {
  Color bottom = lower.value_or(color);
  if ((color.a <= 0 && bottom.a <= 0) || (texture && texture->Destroyed())) return;
  const TexturePtr& source = texture ? texture : WhiteTexture(batches_.empty() ? nullptr : batches_.back().texture);
  // From here on v points down.
  Vec2 uv0{uv.x, 1 - uv.y}, uv1{uv.Right(), 1 - uv.Top()};
  if (!texture) uv0 = uv1 = kWhiteUv;

  const Rect& clip = clips_.back();
  const Vec2 a = at * Vec2{place.x, place.y}, b = at * Vec2{place.Right(), place.Top()};
  if (at.b == 0 && at.c == 0) {
    float x0 = a.x, x1 = b.x, y0 = a.y, y1 = b.y;
    if (x0 > x1) {
      std::swap(x0, x1);
      std::swap(uv0.x, uv1.x);
    }
    if (y0 > y1) {
      std::swap(y0, y1);
      std::swap(uv0.y, uv1.y);
      std::swap(color, bottom);
    }
    if (x0 >= clip.Right() || x1 <= clip.x || y0 >= clip.Top() || y1 <= clip.y || x0 == x1 || y0 == y1) return;
    if (x0 < clip.x || x1 > clip.Right()) {
      const float k = (uv1.x - uv0.x) / (x1 - x0), left = std::max(x0, clip.x), right = std::min(x1, clip.Right());
      uv1.x = uv0.x + (right - x0) * k;
      uv0.x += (left - x0) * k;
      x0 = left;
      x1 = right;
    }
    if (y0 < clip.y || y1 > clip.Top()) {
      const float height = y1 - y0, low = std::max(y0, clip.y), high = std::min(y1, clip.Top());
      const float from = (low - y0) / height, to = (high - y0) / height, v = uv1.y - uv0.y;
      uv1.y = uv0.y + v * to;
      uv0.y += v * from;
      const Color cut = Mix(bottom, color, from);
      color = Mix(bottom, color, to);
      bottom = cut;
      y0 = low;
      y1 = high;
    }
    const Vertex corners[] = {{{x0, y0}, uv0, bottom},
                              {{x1, y0}, {uv1.x, uv0.y}, bottom},
                              {{x1, y1}, uv1, color},
                              {{x0, y1}, {uv0.x, uv1.y}, color}};
    Add(source, clips_[0], corners, kQuad);
    return;
  }
  const Vertex corners[] = {{a, uv0, bottom},
                            {at * Vec2{place.Right(), place.y}, {uv1.x, uv0.y}, bottom},
                            {b, uv1, color},
                            {at * Vec2{place.x, place.Top()}, {uv0.x, uv1.y}, color}};
  Triangles(corners, kQuad, source);
}

void DrawList::Triangles(std::span<const Vertex> vertices, std::span<const uint16_t> corners,
                         const TexturePtr& texture) {
  if (vertices.empty() || (texture && texture->Destroyed())) return;
  const Rect& clip = clips_.back();
  Vec2 low = vertices[0].position, high = low;
  for (const Vertex& vertex : vertices) {
    low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
    high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
  }
  if (low.x >= clip.Right() || high.x <= clip.x || low.y >= clip.Top() || high.y <= clip.y) return;
  const bool inside = low.x >= clip.x && high.x <= clip.Right() && low.y >= clip.y && high.y <= clip.Top();
  const Rect& needed = inside ? clips_[0] : clip;
  if (texture) {
    Add(texture, needed, vertices, corners);
    return;
  }
  const TexturePtr& white = WhiteTexture(batches_.empty() ? nullptr : batches_.back().texture);
  for (Vertex& vertex : Add(white, needed, vertices, corners)) vertex.uv = kWhiteUv;
}

void DrawList::Sprite(const platform::Sprite& given, const Transform& at, Rect place, Color color, Lower lower) {
  if (!given.texture) return;
  const auto& sprite = given.shape ? SharpShape(given, place.h * std::hypot(at.c, at.d)) : given;
  const Vec2 size = sprite.Size();
  const float x = sprite.margin * place.w / size.x, y = sprite.margin * place.h / size.y;
  const Rect wide{place.x - x, place.y - y, place.w + 2 * x, place.h + 2 * y};
  Quad(Fitting(sprite, place.w * std::hypot(at.a, at.b)), at, wide, Uv(sprite, sprite.margin), color, lower);
}

// A fan around the middle, with a rim of one pixel that fades out.
void DrawList::Rounded(const platform::Sprite& sprite, const Transform& at, Rect place, float corner, Color color) {
  constexpr int kSteps = 8, kPoints = 4 * (kSteps + 1);  // steps of a quarter circle
  const float scale = std::hypot(at.a, at.b);
  if (!sprite.texture || color.a <= 0 || scale <= 0 || place.w <= 0 || place.h <= 0) return;
  const Rect uv = Uv(sprite);
  const auto vertex = [&](Vec2 p, float alpha) {
    const float x = std::clamp((p.x - place.x) / place.w, 0.f, 1.f),
                y = std::clamp((p.y - place.y) / place.h, 0.f, 1.f);
    return Vertex{at * p, {uv.x + uv.w * x, 1 - uv.y - uv.h * y}, color.WithAlpha(color.a * alpha)};
  };
  const float radius = std::min({corner, place.w / 2, place.h / 2}), half_pixel = 0.5f / scale;
  const Vec2 centers[] = {{place.Right() - radius, place.Top() - radius},
                          {place.x + radius, place.Top() - radius},
                          {place.x + radius, place.y + radius},
                          {place.Right() - radius, place.y + radius}};
  std::array<Vertex, 2 * kPoints + 1> vertices;  // two for each point, and the middle
  std::array<uint16_t, kPoints * 9> corners;
  vertices.back() = vertex(place.Center(), 1);
  for (int i = 0, to = 0; i < kPoints; ++i) {
    const int quarter = i / (kSteps + 1), step = i % (kSteps + 1);
    const float angle = (float(quarter) + float(step) / kSteps) * std::numbers::pi_v<float> / 2;
    const Vec2 out{std::cos(angle), std::sin(angle)};
    vertices[2 * i] = vertex(centers[quarter] + out * (radius - half_pixel), 1);
    vertices[2 * i + 1] = vertex(centers[quarter] + out * (radius + half_pixel), 0);
    const int inner = 2 * i, outer = inner + 1, next = 2 * ((i + 1) % kPoints), next_outer = next + 1;
    for (const int corner : {2 * kPoints, inner, next, inner, outer, next_outer, inner, next_outer, next})
      corners[to++] = uint16_t(corner);
  }
  Triangles(vertices, corners, Fitting(sprite, place.w * scale));
}

void DrawList::Sliced(const platform::Sprite& sprite, const Transform& at, Rect place, Color color, Lower lower) {
  if (!sprite.texture || place.w <= 0 || place.h <= 0) return;
  const auto& border = sprite.border;
  const Vec2 size = sprite.Size();
  const Rect uv = Uv(sprite), wide = Uv(sprite, sprite.margin);
  const float margin = sprite.margin;
  // In a place smaller than its borders they shrink together.
  const float shrink = std::min({1.f, place.w / std::max(1e-3f, border.left + border.right),
                                 place.h / std::max(1e-3f, border.bottom + border.top)});
  const float x[] = {place.x - margin, place.x + border.left * shrink, place.Right() - border.right * shrink,
                     place.Right() + margin};
  const float y[] = {place.y - margin, place.y + border.bottom * shrink, place.Top() - border.top * shrink,
                     place.Top() + margin};
  const float u[] = {wide.x, uv.x + uv.w * border.left / size.x, uv.Right() - uv.w * border.right / size.x,
                     wide.Right()};
  const float v[] = {wide.y, uv.y + uv.h * border.bottom / size.y, uv.Top() - uv.h * border.top / size.y, wide.Top()};
  const auto color_at = [&](float height) { return lower ? Mix(*lower, color, (height - place.y) / place.h) : color; };
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column)
      if (x[column + 1] > x[column] && y[row + 1] > y[row])
        Quad(sprite.texture, at, {x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]},
             {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}, color_at(y[row + 1]),
             color_at(y[row]));
}

void DrawList::Tiled(const platform::Sprite& sprite, const Transform& at, Rect place, Color color) {
  const Vec2 size = sprite.Size();
  if (!sprite.texture || size.x < 1 || size.y < 1) return;
  const Rect uv = Uv(sprite);
  for (float y = 0; y < place.h; y += size.y)
    for (float x = 0; x < place.w; x += size.x) {
      const float w = std::min(size.x, place.w - x), h = std::min(size.y, place.h - y);
      Quad(sprite.texture, at, {place.x + x, place.y + y, w, h}, {uv.x, uv.y, uv.w * w / size.x, uv.h * h / size.y},
           color);
    }
}

// Letters are painted as they were drawn, pixel by pixel, while the text stands upright at its own size. A text that
// grows or shrinks for a moment keeps its pictures; a much larger or smaller one gets its own, up to a limit.
void DrawList::Text(const TextBlock& text, const Transform& at, Vec2 upper_left, Color tint) {
  if (tint.a <= 0 || text.glyphs.empty()) return;
  const float usual = screen_.x / 1080, scale = std::hypot(at.a, at.b);
  if (scale <= 0 || usual <= 0) return;
  const float steps = std::round(std::log2(scale / usual) * 0.8f);
  constexpr float kLargestLetter = 500;  // pixels; a page of the atlas holds the widest letters of this size
  const float drawn = std::min(usual * std::exp2(steps), kLargestLetter / text.largest);
  const auto& pictures = text.Pictures(drawn);

  Transform place = at * Transform{1 / drawn, 0, 0, 1 / drawn, upper_left.x, upper_left.y};
  if (std::abs(scale - drawn) < 1e-3f * drawn && at.b == 0 && at.c == 0 && at.a > 0 && at.d > 0)
    place = {1, 0, 0, 1, std::round(place.tx), std::round(place.ty)};
  for (const auto& picture : pictures)
    Quad(picture.texture, place, picture.place, picture.uv,
         picture.tinted ? picture.color * tint : picture.color.WithAlpha(picture.color.a * tint.a));
}

}  // namespace platform
