// Covers with the places of the city.

#include "motifs.h"

namespace {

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
const Motif kWave("wave", Wave);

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
const Motif kLanterns("lantern", Lanterns);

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
const Motif kSkyline("skyline", Skyline);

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
  if (p.y < rock && p.y > kSea - 0.05f) color = Blend(c.ground, kBlack, 0.25f);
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
const Motif kHarbour("harbour", Harbour);

// A tram comes through the market; its lights run over the wet rails.
Color Tram(Vec2 p, const Palette& c) {
  constexpr float kStreet = 0.3f;
  Color color = Blend(Blend(c.ground, c.main, 0.35f), Blend(c.ground, kBlack, 0.45f), Ease(0.25f, 0.95f, p.y));
  // Houses to both sides, lower towards the end of the street, each with an awning.
  const float aside = std::abs(p.x - 0.5f), house = std::floor(aside * 11) + (p.x < 0.5f ? 0.f : 20.f);
  const float roof = kStreet + 0.08f + 1.05f * aside + 0.07f * Chance(house);
  if (p.y < roof) {
    color = Blend(c.ground, kBlack, 0.35f + 0.2f * Chance(house + 3));
    const float awning = kStreet + 0.05f + 0.35f * aside;
    if (std::abs(p.y - awning) < 0.022f + 0.06f * aside)
      color = Blend(color, Share(aside * 22) < 0.5f ? c.second : kWhite, 0.2f + 0.4f * aside);
    const Vec2 pane{Share(aside * 22) - 0.5f, Share((p.y - awning) * 9) - 0.5f};
    if (p.y > awning + 0.1f && std::abs(pane.x) < 0.2f && std::abs(pane.y) < 0.26f &&
        Chance(std::floor(aside * 22) + 9 * std::floor((p.y - awning) * 9) + house) > 0.55f)
      color = Blend(color, c.main, 0.55f);
  }
  const Vec2 lamp{0.5f, 0.39f};
  if (p.y < kStreet) {
    const float depth = (kStreet - p.y) / kStreet;
    color = Blend(Blend(c.ground, c.main, 0.18f), Blend(c.ground, kBlack, 0.5f), depth);
    for (const float side : {-1.f, 1.f}) {
      const float rail = 0.5f + side * (0.1f + 0.26f * depth);
      const float off = std::abs(p.x - rail) / (0.004f + 0.01f * depth);
      color = Light(color, c.second, std::exp(-off * off) * (1 - 0.5f * depth));
      const float shine = (p.x - 0.5f - side * (0.1f + 0.05f * depth)) / (0.03f + 0.07f * depth);
      color = Light(color, c.main, 0.6f * std::exp(-shine * shine) * (1 - 0.6f * depth));
    }
  }
  // The tram: a round box with one wide window, a band, and two lamps.
  const Vec2 q = (p - Vec2{0.5f, 0.52f}) * (1 / 0.23f);
  color = Light(color, c.main, 0.35f * std::exp(-2.2f * std::max(0.f, q.Length() - 0.9f)));
  if (std::abs(q.x) < 0.02f && q.y > 1 && q.y < 1.9f) color = c.ground;
  if (Box(q, 0.92f, 1.12f) < 1) {
    color = Blend(c.main, c.ground, 0.15f + 0.35f * Ease(-0.2f, 1, q.x) + 0.2f * Ease(0.2f, -1.1f, q.y));
    if (std::abs(q.y + 0.22f) < 0.07f) color = c.second;
    if (Box(q - Vec2{0, 0.38f}, 0.74f, 0.42f) < 1)
      color = Blend(Blend(c.second, kWhite, 0.75f), c.main, Ease(-0.1f, 0.9f, q.y) * 0.6f);
    if (std::abs(q.x) < 0.025f && q.y > -0.05f && q.y < 0.82f) color = Blend(c.main, c.ground, 0.4f);
    if (Box(q - Vec2{0, 0.95f}, 0.3f, 0.09f) < 1) color = c.second;
    if (q.y < -0.95f) color = c.ground;
  }
  for (const float side : {-1.f, 1.f}) {
    const float away = (p - lamp - Vec2{side * 0.125f, 0}).Length();
    color = Light(color, c.main, 0.9f * std::exp(-17 * away));
    if (away < 0.034f) color = Blend(kWhite, c.second, 0.25f);
  }
  return color;
}
const Motif kTram("tram", Tram);

// A lighthouse seen from below: two beams cut the night.
Color Beam(Vec2 p, const Palette& c) {
  const Vec2 lamp{0.5f, 0.62f};
  Color color = Blend(Blend(c.second, c.ground, 0.2f), c.ground, Ease(0, 0.95f, p.y));
  for (float i = 0; i < 34; ++i) {
    const Vec2 star{Chance(i + 7), 0.35f + 0.65f * Chance(i + 57)};
    if ((p - star).Length() < 0.0012f + 0.002f * Chance(i + 97)) color = Blend(color, kWhite, 0.6f);
  }
  const Vec2 ray = p - lamp;
  const float away = ray.Length(), tilt = std::atan2(ray.y - 0.32f * ray.x, std::abs(ray.x));
  const float edge = std::abs(tilt);
  color = Light(color, c.main,
                (0.75f * Ease(0.2f, 0.17f, edge) + 0.25f * Ease(0.42f, 0.1f, edge)) * std::exp(-1.1f * away));
  for (float near = 0; near < 3; ++near) {  // surf
    const float crest = 0.2f - 0.07f * near + 0.018f * std::sin(kTurn * (p.x * (2.2f - 0.5f * near) + 0.37f * near));
    if (p.y > crest) continue;
    const float under = crest - p.y;
    color = Blend(Blend(c.second, c.ground, 0.15f + 0.3f * near), c.ground, under * 5);
    color = Light(color, kWhite, 0.5f * std::exp(-under * 190));
  }
  const float rock = 0.27f - 1.6f * std::pow(std::abs(p.x - lamp.x), 1.7f) + 0.012f * std::sin(p.x * 60);
  if (p.y < rock && p.y > 0.1f) color = Blend(c.ground, kBlack, 0.4f);
  const float side = std::abs(p.x - lamp.x), tower = 0.062f + 0.13f * (lamp.y - p.y);
  if (p.y > 0.25f && p.y < lamp.y - 0.07f && side < tower) {
    color = Share((p.y - 0.25f) * 6.8f) < 0.5f ? Blend(c.second, kWhite, 0.12f) : Color{0.98f, 0.95f, 0.86f};
    color = Blend(color, c.ground, 0.55f * Ease(-0.5f, 1, (p.x - lamp.x) / tower));
  }
  if (std::abs(p.y - lamp.y + 0.062f) < 0.013f && side < 0.1f) color = Blend(c.ground, kBlack, 0.3f);
  if (std::abs(p.y - lamp.y) < 0.05f && side < 0.055f) color = Blend(c.main, kWhite, 0.7f);
  if (p.y > lamp.y + 0.05f && side < 0.08f - 0.85f * (p.y - lamp.y - 0.05f)) color = Blend(c.second, kWhite, 0.1f);
  return Light(color, c.main, 0.9f * std::exp(-11 * away));
}
const Motif kBeam("beam", Beam);

// Ice flowers on a frozen canal.
Color Ice(Vec2 p, const Palette& c) {
  Color color = Blend(Blend(c.ground, c.second, 0.3f), Blend(c.ground, kBlack, 0.55f), Ease(0, 1, p.y));
  const float shine = Share((p.x + 0.55f * p.y) * 2.3f);
  color = Light(color, c.second, 0.07f * (Ease(0.5f, 0.54f, shine) - Ease(0.66f, 0.7f, shine)));
  struct Flower {
    Vec2 at;
    float size, turn;
  };
  static constexpr Flower kFlowers[] = {{{0.84f, 0.85f}, 0.13f, 0.2f},
                                        {{0.16f, 0.8f}, 0.17f, 0.1f},
                                        {{0.13f, 0.2f}, 0.12f, 0.3f},
                                        {{0.85f, 0.2f}, 0.18f, 0},
                                        {{0.49f, 0.5f}, 0.33f, 0.26f}};
  for (const Flower& flower : kFlowers) {
    const Vec2 q = (p - flower.at) * (1 / flower.size);
    const float away = q.Length(), near = 0.35f + 1.9f * flower.size;
    color = Light(color, c.second, 0.3f * near * std::exp(-2 * away));
    if (away > 1.05f) continue;
    // One of six arms, mirrored: a stem with side branches, and a petal between its lowest ones.
    const float angle = std::abs(Share((std::atan2(q.y, q.x) / kTurn + flower.turn) * 6) - 0.5f) * kTurn / 6;
    const Vec2 arm{away * std::cos(angle), away * std::sin(angle)};
    const float petal = std::pow((arm.x - 0.34f) / 0.3f, 2.f) + std::pow(arm.y / 0.15f, 2.f);
    if (petal < 1) color = Blend(color, Blend(c.main, kWhite, 0.75f * petal), 0.9f * std::min(1.f, near));
    float line = arm.y / (0.035f * (1.4f - arm.x));
    for (const float from : {0.42f, 0.6f, 0.77f}) {
      const float branch = std::abs(arm.y - 1.3f * (arm.x - from)) / 1.64f;
      if (arm.x > from && arm.y < 0.42f * (1.05f - from)) line = std::min(line, branch / 0.021f);
    }
    color = Blend(color, kWhite, near * Ease(1.15f, 0.75f, line));
    if (away < 0.09f) color = c.main;
  }
  return color;
}
const Motif kIce("ice", Ice);

// The fog sleeps on the water; behind it the lamps of the quay.
Color Fog(Vec2 p, const Palette& c) {
  constexpr float kSea = 0.4f;
  Color color = Blend(Blend(c.ground, c.main, 0.45f), Blend(c.ground, kBlack, 0.35f), Ease(kSea, 1, p.y));
  const float house = std::floor(p.x * 15), roof = kSea + 0.05f + 0.1f * Chance(house + 4);
  if (p.y < roof) color = Blend(c.ground, kBlack, 0.4f);
  if (p.y < kSea) color = Blend(Blend(c.ground, c.main, 0.2f), Blend(c.ground, kBlack, 0.45f), 1.6f * (kSea - p.y));
  for (float i = 0; i < 9; ++i) {
    const Vec2 lamp{0.05f + 0.1125f * i, kSea + 0.03f + 0.05f * Chance(i + 3)};
    const float away = (p - lamp).Length(), warm = 0.55f + 0.45f * Chance(i + 21);
    color = Light(color, Blend(c.second, {1, 0.7f, 0.3f}, 0.45f), warm * std::exp(-24 * away));
    if (away < 0.011f) color = c.second;
    if (p.y > kSea) continue;
    const float depth = kSea - p.y, off = (p.x - lamp.x) / (0.012f + 0.05f * depth);
    const float ripple = 0.6f + 0.4f * std::sin(kTurn * 17 * std::sqrt(depth + 0.02f) + i);
    color =
        Light(color, Blend(c.second, {1, 0.7f, 0.3f}, 0.45f), 0.6f * warm * ripple * std::exp(-off * off - 6 * depth));
  }
  // A hill with a broad muzzle and shut eyes, lit from above and without an end below.
  const auto fog = [&](Vec2 at, float width, float height, float strength) {
    const Vec2 q{(p.x - at.x) / width, (p.y - at.y) / height};
    const float inside = 1 - std::pow(std::abs(q.x), 2.4f) - std::pow(std::abs(q.y), 2.4f);
    const Color body = Blend(Blend(c.main, kWhite, 0.35f), Blend(c.main, c.ground, 0.55f), Ease(1.05f, -0.5f, q.y));
    color = Blend(color, body, strength * Ease(0, 0.13f, inside) * Ease(-1.1f, -0.1f, q.y));
  };
  fog({0.5f, 0.34f}, 0.33f, 0.41f, 0.93f);
  fog({0.22f, 0.22f}, 0.16f, 0.09f, 0.9f);
  fog({0.78f, 0.22f}, 0.16f, 0.09f, 0.9f);
  fog({0.5f, 0.4f}, 0.18f, 0.12f, 0.8f);
  for (float i = 0; i < 7; ++i) {  // some lamps shine through
    const float away = (p - Vec2{0.08f + 0.14f * i, 0.33f - 0.17f * Chance(i + 5)}).Length();
    color = Light(color, Blend(c.second, {1, 0.7f, 0.3f}, 0.5f),
                  0.55f * std::exp(-26 * away) + 0.4f * Ease(0.012f, 0.006f, away));
  }
  const float side = std::abs(p.x - 0.5f);
  const Vec2 eye = (Vec2{side, p.y} - Vec2{0.15f, 0.6f}) * (1 / 0.045f);
  if (eye.y < 0 && std::abs(eye.Length() - 1) < 0.15f) color = c.ground;
  if ((Vec2{side, p.y} - Vec2{0.045f, 0.46f}).Length() < 0.011f) color = Blend(c.ground, c.main, 0.25f);
  for (float near = 0; near < 2; ++near) {
    const float bank = 0.17f - 0.1f * near + 0.022f * std::sin(kTurn * ((1.3f - 0.5f * near) * p.x + 0.4f * near));
    color = Blend(color, Blend(c.main, c.ground, 0.35f - 0.2f * near), 0.75f * Ease(0.03f, -0.08f, p.y - bank));
  }
  return color;
}
const Motif kFog("fog", Fog);

}  // namespace
