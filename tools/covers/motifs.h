#pragma once
// What a cover shows: a picture for each motif, painted point by point in the song's three colours.
//
//   const Motif kMoon("moon", [](Vec2 p, const Palette& c) { return (p - Vec2{0.5f, 0.5f}).Length() < 0.2f ? c.main : c.ground; });

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <string>

#include "platform/draw/draw.h"

using platform::Color;
using platform::Vec2;

struct Palette {
  Color main, second, ground;
};
using Painter = std::function<Color(Vec2, const Palette&)>;  // of a point from 0 to 1, y up

struct Motif {
  Motif(const char* name, Painter painter) { All()[name] = std::move(painter); }
  static std::map<std::string, Painter>& All() {
    static std::map<std::string, Painter> all;
    return all;
  }
};

inline constexpr float kTurn = 2 * std::numbers::pi_v<float>;
inline constexpr Color kWhite{1, 1, 1}, kBlack{0, 0, 0};

inline Color Blend(Color from, Color to, float share) {
  const float k = std::clamp(share, 0.f, 1.f);
  return {from.r + (to.r - from.r) * k, from.g + (to.g - from.g) * k, from.b + (to.b - from.b) * k};
}
inline Color Light(Color under, Color light, float strength) {
  return {under.r + light.r * strength, under.g + light.g * strength, under.b + light.b * strength};
}
inline float Ease(float from, float to, float x) {
  const float k = std::clamp((x - from) / (to - from), 0.f, 1.f);
  return k * k * (3 - 2 * k);
}
inline float Share(float x) { return x - std::floor(x); }
inline float Chance(float seed) {
  return Share(std::sin(seed * 12.9898f) * 43758.5453f);
}  // the same for the same seed
inline float Box(Vec2 at, float width, float height) {  // below 1 inside a box with round corners
  return std::pow(std::abs(at.x) / width, 6.f) + std::pow(std::abs(at.y) / height, 6.f);
}
