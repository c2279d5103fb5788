// Paints the cover of a song from the colours and the motif in its song.json.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>
#include <functional>
#include <map>
#include <numbers>
#include <string>

#include "platform/draw/draw.h"
#include "platform/data/files.h"
#include "platform/data/json.h"

using platform::Color;
using platform::Vec2;

namespace {

constexpr int kSize = 512, kSamples = 3;  // pixels of a side, samples of a pixel's side
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

struct Palette {
  Color main, second, ground;
};
using Painter = std::function<Color(Vec2, const Palette&)>;  // of a point from 0 to 1, y up

Color Blend(Color from, Color to, float share) {
  const float k = std::clamp(share, 0.f, 1.f);
  return {from.r + (to.r - from.r) * k, from.g + (to.g - from.g) * k, from.b + (to.b - from.b) * k};
}
Color Light(Color under, Color light, float strength) {
  return {under.r + light.r * strength, under.g + light.g * strength, under.b + light.b * strength};
}
float Ease(float from, float to, float x) {
  const float k = std::clamp((x - from) / (to - from), 0.f, 1.f);
  return k * k * (3 - 2 * k);
}
float Share(float x) { return x - std::floor(x); }
float Chance(float seed) { return Share(std::sin(seed * 12.9898f) * 43758.5453f); }  // the same for the same seed
constexpr Color kWhite{1, 1, 1};

// A low sun over waves that catch its light.
Color Wave(Vec2 p, const Palette& c) {
  Color color = Blend(Blend(c.second, c.main, 0.35f), c.ground, Ease(0.3f, 1, p.y));
  const Vec2 sun{0.5f, 0.56f};
  const float away = (p - sun).Length();
  color = Light(color, c.main, 0.5f * std::exp(-6 * std::max(0.f, away - 0.27f)));
  if (away < 0.27f && Share(p.y * 17) > 0.62f - 1.6f * (p.y - 0.4f))
    color = Blend(c.main, Blend(c.main, {1, 0.9f, 0.6f}, 0.8f), (p.y - 0.35f) * 2.4f);
  for (float near = 0; near <= 1; near += 0.25f) {
    const float swell = std::sin(kTurn * (p.x * (2.6f - 1.5f * near) + 1.48f * near));
    const float ripple = std::sin(kTurn * (p.x * 5 + 0.8f * near));
    const float crest = 0.42f - 0.38f * near + (0.012f + 0.03f * near) * swell + 0.008f * ripple;
    if (p.y > crest) continue;
    const float under = crest - p.y;
    color = Blend(Blend(c.second, c.ground, 0.25f + 0.5f * near), c.ground, under * 5);
    color = Light(color, c.main, std::exp(-under * 60) * std::exp(-std::pow((p.x - 0.5f) / 0.3f, 2.f)));
    color = Light(color, Blend(c.second, kWhite, 0.5f), 0.7f * std::exp(-under * 220));
  }
  return color;
}

// Paper lanterns that rise into the dusk.
Color Lanterns(Vec2 p, const Palette& c) {
  Color color = Blend(Blend(c.second, c.main, 0.4f), c.ground, Ease(-0.1f, 0.75f, p.y));
  for (float i = 0; i < 40; ++i) {
    const Vec2 star{Chance(i), 0.4f + 0.6f * Chance(i + 50)};
    if ((p - star).Length() < 0.0012f + 0.0022f * Chance(i + 90)) color = Blend(color, kWhite, 0.6f);
  }
  for (float near = 0; near < 2; ++near) {
    const float hill =
        0.2f - 0.09f * near + 0.06f * std::sin(kTurn * ((0.9f + 0.4f * near) * p.x + 0.1f + 0.5f * near));
    if (p.y < hill) color = Blend(Blend(c.second, c.ground, 0.6f + 0.2f * near), c.ground, 4 * (hill - p.y));
  }
  struct Lantern {
    Vec2 at;
    float size;
  };
  static constexpr Lantern kLanterns[] = {{{0.16f, 0.78f}, 0.05f}, {{0.62f, 0.87f}, 0.045f}, {{0.87f, 0.66f}, 0.075f},
                                          {{0.36f, 0.62f}, 0.08f}, {{0.1f, 0.38f}, 0.1f},    {{0.62f, 0.36f}, 0.19f}};
  for (const Lantern& lantern : kLanterns) {
    const Vec2 q = (p - lantern.at) * (1 / lantern.size);
    const float near = 0.4f + 3 * lantern.size;
    color = Light(color, c.main, 0.35f * near * std::exp(-1.1f * q.Length()));
    const float height = q.y * 0.78f, side = std::abs(q.x) / (0.86f + 0.14f * height);  // wider at the top
    if (std::abs(height) > 1 || std::pow(side, 3.f) + std::pow(std::abs(height), 3.f) > 1) continue;
    const float glow = std::exp(-1.3f * (q - Vec2{0, -0.75f}).Length());
    color = Blend(Blend(c.main, c.second, 0.15f), {1, 0.93f, 0.72f}, 1.25f * glow);
    color = Blend(color, c.ground, 0.28f * Ease(0.55f, 1, side) + 0.1f * Ease(0.9f, 1, std::cos(height * 17)));
    if (std::abs(height) > 0.88f) color = Blend(c.second, c.ground, 0.35f);
  }
  return color;
}

// Roofs at night, and the track of somebody who leaps over them.
Color Skyline(Vec2 p, const Palette& c) {
  Color color = Blend(Blend(c.main, c.ground, 0.2f), c.ground, Ease(0.15f, 1, p.y));
  const float moon = (p - Vec2{0.7f, 0.68f}).Length();
  color = Light(color, c.second, 0.35f * std::exp(-9 * std::max(0.f, moon - 0.16f)));
  if (moon < 0.16f) color = Blend(c.second, kWhite, 0.6f);
  for (float near = 0; near < 3; ++near) {
    const float width = 0.09f + 0.055f * near, x = p.x / width + 0.4f * near;
    const float house = std::floor(x) + 20 * near, roof = 0.5f - 0.14f * near + 0.15f * Chance(house);
    if (p.y > roof) continue;
    color = Blend(Blend(c.main, c.ground, 0.45f + 0.25f * near), c.ground, 1.5f * (roof - p.y));
    const float column = Share(x) * 4, floor = (roof - p.y) / width * 4;
    const bool pane = std::abs(Share(column) - 0.52f) < 0.22f && std::abs(Share(floor) - 0.52f) < 0.27f;
    if (pane && floor > 1 && Chance(std::floor(column) + 7 * std::floor(floor) + 31 * house) > 0.62f)
      color = Blend(color, c.second, 0.2f + 0.3f * near);
  }
  // Three leaps, each higher; the track fades behind the runner.
  const auto track = [](float x) {
    return 0.4f + 0.05f * std::floor(x * 2.6f) + 0.62f * Share(x * 2.6f) * (1 - Share(x * 2.6f));
  };
  const Vec2 runner{0.9f, track(0.9f)};
  const float off = std::abs(p.y - track(p.x)) / std::hypot(1, 1.6f - 3.2f * Share(p.x * 2.6f));
  if (p.x < runner.x)
    color = Light(color, c.second, p.x * p.x * (Ease(0.012f, 0.006f, off) + 0.5f * std::exp(-40 * off)));
  color = Light(color, c.second, std::exp(-22 * (p - runner).Length()));
  return (p - runner).Length() < 0.028f ? kWhite : color;
}

// A lighthouse that greets the boats on their way in.
Color Harbour(Vec2 p, const Palette& c) {
  constexpr float kSea = 0.36f;
  const Vec2 lamp{0.7f, 0.77f};
  Color color = Blend(Blend(c.second, c.main, 0.55f), Blend(c.second, c.ground, 0.55f), Ease(kSea - 0.05f, 0.95f, p.y));
  // Its beams turn over the bay.
  const Vec2 ray = p - lamp;
  const float away = ray.Length(), angle = std::atan2(ray.y, ray.x);
  for (const float beam : {2.86f, -0.28f})
    if (p.y > kSea) color = Light(color, c.main, 0.75f * Ease(0.16f, 0.1f, std::abs(angle - beam)) * std::exp(-away));
  const float hill =
      kSea + 0.05f + 0.05f * std::sin(kTurn * (0.8f * p.x + 0.05f)) + 0.015f * std::sin(kTurn * 2.3f * p.x);
  if (p.y < hill) color = Blend(Blend(c.second, c.ground, 0.6f), c.ground, 4 * (hill - p.y));

  if (p.y < kSea) {
    const float depth = (kSea - p.y) / kSea, row = std::floor(std::sqrt(depth) * 15);
    color = Blend(c.second, c.ground, 0.15f + 0.75f * depth);
    const float wave = std::sin(kTurn * (p.x * (7 - 4 * depth) + Chance(row)));
    color = Light(color, c.second, 0.16f * Ease(0.2f, 0.9f, wave));
    for (const float light : {0.3f, lamp.x}) {  // under the sail and the lamp
      const float off = (p.x - light) / (0.05f + 0.07f * depth);
      color = Light(color, c.main, Ease(0.1f, 0.8f, wave) * std::exp(-off * off));
    }
  }

  // The rock, the striped tower and its lamp.
  const float rock = 0.4f - 0.9f * std::pow(std::abs(p.x - lamp.x - 0.03f), 1.5f) * 2.4f;
  if (p.y < rock && p.y > kSea - 0.05f) color = Blend(c.ground, {0, 0, 0}, 0.25f);
  const float side = std::abs(p.x - lamp.x), tower = 0.042f + 0.06f * (lamp.y - p.y);
  if (p.y > 0.385f && p.y < lamp.y - 0.045f && side < tower) {
    color = Share((p.y - 0.385f) * 8.8f) < 0.5f ? Color{0.95f, 0.36f, 0.36f} : Color{1, 0.96f, 0.88f};
    color = Blend(color, c.ground, 0.5f * Ease(-0.4f, 1, (p.x - lamp.x) / tower));
  }
  if (std::abs(p.y - lamp.y + 0.04f) < 0.009f && side < 0.062f) color = c.ground;
  if (std::abs(p.y - lamp.y) < 0.032f && side < 0.034f) color = Blend(c.main, kWhite, 0.7f);
  if (p.y > lamp.y + 0.032f && side < 0.05f - 0.9f * (p.y - lamp.y - 0.032f)) color = {0.95f, 0.36f, 0.36f};
  color = Light(color, c.main, 0.8f * std::exp(-13 * away));

  // A boat comes home.
  const Vec2 boat = (p - Vec2{0.3f, 0.3f}) * (1 / 0.2f);
  if (boat.y > 0.16f && boat.y < 1.5f && std::abs(boat.x) > 0.03f) {
    const float sail = boat.x < 0 ? 0.62f : 0.88f, edge = sail * (1 - (boat.y - 0.16f) / (boat.x < 0 ? 1.1f : 1.34f));
    if (std::abs(boat.x) < edge)
      color = Blend(boat.x < 0 ? c.main : Blend(c.main, kWhite, 0.75f), c.main, 0.7f * std::abs(boat.x) / sail);
  }
  if (std::abs(boat.x) < 0.02f && boat.y > 0 && boat.y < 1.55f) color = c.ground;
  if (boat.y < 0.08f && boat.y > -0.24f && std::abs(boat.x) < 0.92f + 0.8f * boat.y)
    color = boat.y > 0 ? kWhite : Blend({0.95f, 0.36f, 0.36f}, c.ground, -2 * boat.y);
  return color;
}

const std::map<std::string, Painter> kMotifs = {
    {"wave", Wave}, {"lantern", Lanterns}, {"skyline", Skyline}, {"harbour", Harbour}};

Color Parse(const std::string& colour) {
  return Color::Hex(static_cast<uint32_t>(std::stoul(colour.substr(colour.starts_with('#')), nullptr, 16)));
}

platform::Texture Paint(const Painter& painter, const Palette& palette) {
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t{4} * kSize * kSize);
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      float sum[3] = {};
      for (int i = 0; i < kSamples * kSamples; ++i) {
        const float dx = (static_cast<float>(i % kSamples) + 0.5f) / kSamples,
                    dy = (static_cast<float>(i / kSamples) + 0.5f) / kSamples;
        const Color color =
            painter({(static_cast<float>(x) + dx) / kSize, 1 - (static_cast<float>(y) + dy) / kSize}, palette);
        sum[0] += std::min(color.r, 1.f), sum[1] += std::min(color.g, 1.f), sum[2] += std::min(color.b, 1.f);
      }
      for (const float part : sum)
        pixels.push_back(static_cast<uint8_t>(std::max(0.f, part) * 255 / (kSamples * kSamples) + 0.5f));
      pixels.push_back(255);
    }
  }
  return {kSize, kSize, std::move(pixels)};
}

}  // namespace

int main(int count, char** words) {
  if (count != 3) {
    std::fputs("usage: make_cover SONG.json COVER.png\n", stderr);
    return 1;
  }
  try {
    const platform::Json song = platform::Json::Parse(platform::ReadFile(words[1]));
    const auto colour = [&](size_t i) { return Parse(song["colours"][i].String()); };
    const auto motif = kMotifs.find(song["motif"].String());
    if (motif == kMotifs.end()) throw std::runtime_error("there is no motif " + song["motif"].String());
    platform::SavePicture(Paint(motif->second, {colour(0), colour(1), colour(2)}), words[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", words[1], error.what());
    return 1;
  }
}
