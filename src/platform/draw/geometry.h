#pragma once
// Points, rectangles, colours and 2D transforms. y points up; angles are in degrees, counter-clockwise.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace platform {

struct Vec2 {
  float x = 0, y = 0;
  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
  constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  constexpr bool operator==(const Vec2&) const = default;
  float Length() const { return std::hypot(x, y); }
};

// The share of the way from a to b.
constexpr float Mix(float a, float b, float share) { return a * (1 - share) + b * share; }
constexpr Vec2 Mix(Vec2 a, Vec2 b, float share) { return a * (1 - share) + b * share; }

struct Rect {
  float x = 0, y = 0, w = 0, h = 0;  // x, y: the lower left corner
  constexpr float Right() const { return x + w; }
  constexpr float Top() const { return y + h; }
  constexpr Vec2 Center() const { return {x + w / 2, y + h / 2}; }
  constexpr Vec2 Size() const { return {w, h}; }
  constexpr bool Contains(Vec2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
  constexpr bool Overlaps(const Rect& o) const { return x < o.Right() && o.x < Right() && y < o.Top() && o.y < Top(); }
  constexpr bool operator==(const Rect&) const = default;
};

constexpr Rect Common(const Rect& a, const Rect& b) {
  const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
  return {x, y, std::max(0.f, std::min(a.Right(), b.Right()) - x), std::max(0.f, std::min(a.Top(), b.Top()) - y)};
}

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {static_cast<float>(rgb >> 16 & 255) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
            static_cast<float>(rgb & 255) / 255, alpha};
  }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr bool operator==(const Color&) const = default;
};

// What all below an object is drawn with: a colour becomes colour * by + add.
struct Tone {
  Color by, add{0, 0, 0, 0};
  constexpr bool operator==(const Tone&) const = default;
  constexpr Tone operator*(Tone o) const {  // the other one first
    return {by * o.by, {by.r * o.add.r + add.r, by.g * o.add.g + add.g, by.b * o.add.b + add.b, 0}};
  }
  constexpr Color operator()(Color c) const {
    const auto part = [](float a, float b, float c) { return a * b + c < 1 ? a * b + c : 1; };
    return {part(c.r, by.r, add.r), part(c.g, by.g, add.g), part(c.b, by.b, add.b), c.a * by.a};
  }
};

constexpr Color Mix(Color a, Color b, float share) {
  return {Mix(a.r, b.r, share), Mix(a.g, b.g, share), Mix(a.b, b.b, share), Mix(a.a, b.a, share)};
}
constexpr Tone Mix(Tone a, Tone b, float share) { return {Mix(a.by, b.by, share), Mix(a.add, b.add, share)}; }

// Maps a point p to (a x + c y + tx, b x + d y + ty).
struct Transform {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  static Transform From(Vec2 position, float degrees, Vec2 scale) {
    const float turn = degrees * std::numbers::pi_v<float> / 180;
    const float cos = degrees == 0 ? 1 : std::cos(turn), sin = degrees == 0 ? 0 : std::sin(turn);
    return {cos * scale.x, sin * scale.x, -sin * scale.y, cos * scale.y, position.x, position.y};
  }
  constexpr Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // The transform that applies the other one first.
  constexpr Transform operator*(const Transform& o) const {
    return {a * o.a + c * o.b, b * o.a + d * o.b,        a * o.c + c * o.d,
            b * o.c + d * o.d, a * o.tx + c * o.ty + tx, b * o.tx + d * o.ty + ty};
  }
  constexpr Transform Inverse() const {
    const float det = a * d - b * c, k = det == 0 ? 0 : 1 / det;
    return {d * k, -b * k, -c * k, a * k, (c * ty - d * tx) * k, (b * tx - a * ty) * k};
  }
  constexpr bool operator==(const Transform&) const = default;
};

}  // namespace platform
