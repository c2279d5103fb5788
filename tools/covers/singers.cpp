// Covers that show who sings: the bosses, and the old sounds that woke as gods.

#include "motifs.h"

namespace {

// Works out the colour of a single point of a square picture, with y growing upwards, from the
// point and a palette alone. A function lays down a backdrop first and then goes through its
// shapes from back to front, replacing or mixing the colour wherever the point falls inside one,
// so the order of the statements is the order of depth. Ferry and Horns start from the starry sky;
// the others mix a backdrop of their own. Nothing is kept between calls, and scattered details
// take their places from loop indices, so neighbouring points agree on them. A Motif constant ties
// each finished picture to its name.
Color Night(Vec2 p, const Palette& c) {  // a sky with stars
  Color color = Blend(Blend(c.ground, c.second, 0.35f), Blend(c.ground, kBlack, 0.3f), Ease(0.2f, 1, p.y));
  for (float i = 0; i < 34; ++i) {
    const Vec2 star{Chance(i + 11), 0.4f + 0.6f * Chance(i + 61)};
    if ((p - star).Length() < 0.0012f + 0.002f * Chance(i + 91)) color = Blend(color, kWhite, 0.6f);
  }
  return color;
}

// The ferry comes round the pier, and everybody has gone home.
Color Ferry(Vec2 p, const Palette& c) {
  // The hull reaches down to p.y = 0.38 - 0.75 * 0.3 = 0.155, below this line, so the water has to
  // be painted after it to hide its foot.
  constexpr float kSea = 0.27f;
  Color color = Night(p, c);
  // The puffs grow and take on more of the ground's colour as they drift up to the right. They
  // come before the funnel, which therefore covers the start of the trail.
  for (float i = 0; i < 9; ++i) {  // steam
    const Vec2 puff = p - Vec2{0.53f + 0.043f * i, 0.79f + 0.022f * i + 0.02f * Chance(i)};
    color = Blend(color, Blend(kWhite, c.ground, 0.25f + 0.06f * i), 0.8f * Ease(0.05f + 0.011f * i, 0, puff.Length()));
  }
  // From here the ship is measured in units of 0.3 of the picture around its middle, so moving or
  // scaling it takes a change to this line only.
  const Vec2 q = (p - Vec2{0.5f, 0.38f}) * (1 / 0.3f);
  const auto lit = [&](Color paint) { return Blend(paint, c.ground, 0.1f + 0.45f * Ease(-0.2f, 1, q.x)); };
  if (q.y > 0.9f && q.y < 1.4f && std::abs(q.x) < 0.17f)  // the funnel
    color = lit(std::abs(q.y - 1.22f) < 0.07f ? kWhite : c.second);
  // The cabin's lower edge is at 0.68 - 0.3 = 0.38, under the bow's upper edge at 0.45, and the
  // funnel starts at 0.9, under the cabin's roof at 0.98. The overlaps leave no gaps between the
  // parts.
  if (Box(q - Vec2{0, 0.68f}, 0.62f, 0.3f) < 1) {
    color = lit({0.98f, 0.96f, 0.88f});
    // Repeats one window in cells 0.25 wide; the limit of 0.5 to either side below lets four of
    // them through.
    const Vec2 pane{Share(q.x * 4) - 0.5f, q.y - 0.72f};
    if (std::abs(q.x) < 0.5f && std::abs(pane.x) < 0.33f && std::abs(pane.y) < 0.1f)
      color = Blend({1, 0.83f, 0.45f}, c.second, 0.25f * Ease(-0.1f, 0.1f, pane.y));
  }
  // The bow, seen from the front: wide above, an edge below.
  const float wide = 0.98f * std::pow(std::clamp((q.y + 0.75f) / 1.2f, 0.f, 1.f), 0.42f);
  // The clamp keeps the base of the power from going negative, which would give no number with a
  // broken exponent. The width is 0 at q.y = -0.75 and reaches 0.98 at 0.45.
  if (q.y > -0.75f && q.y < 0.45f && std::abs(q.x) < wide) {
    color = lit(q.y > 0.3f ? kWhite : c.main);
    color = Blend(color, kBlack, 0.22f * Ease(0.06f, 0, std::abs(q.x)));
    for (const float side : {-0.42f, 0.42f}) {
      const float away = (q - Vec2{side, 0.02f}).Length();
      if (away < 0.1f) color = away < 0.065f ? Color{1, 0.9f, 0.6f} : c.ground;
    }
  }
  if (p.y < kSea) {
    // Depth runs from 0 at the horizon to 1 at the lower edge. The root makes the rows of waves
    // thin far away and broad close by: the first ends at a depth of 1/169, while row 12 begins at
    // 144/169, or 0.85.
    const float depth = (kSea - p.y) / kSea, row = std::floor(std::sqrt(depth) * 13);
    color = Blend(Blend(c.ground, c.second, 0.16f), Blend(c.ground, kBlack, 0.4f), depth);
    // Every row shifts its waves by an amount of its own, so they don't line up into columns. Six
    // waves fit across the picture at the horizon and three at the lower edge, which makes the
    // near ones look larger.
    const float wave = std::sin(kTurn * (p.x * (6 - 3 * depth) + Chance(row))),
                off = (p.x - 0.5f) / (0.16f + 0.1f * depth);
    color = Light(color, Blend(c.main, {1, 0.85f, 0.5f}, 0.5f), 0.55f * Ease(0.1f, 0.9f, wave) * std::exp(-off * off));
    color = Light(color, kWhite, 0.5f * Ease(0.02f, 0, std::abs(depth - 0.02f)) * std::exp(-6 * std::abs(p.x - 0.5f)));
  }
  return color;
}
const Motif kFerry("ferry", Ferry);

// Suitcases that nobody has asked for, with somebody between them.
Color Cases(Vec2 p, const Palette& c) {
  Color color =
      Blend(Blend(c.ground, c.main, 0.28f), Blend(c.ground, kBlack, 0.45f), (p - Vec2{0.5f, 0.62f}).Length() * 1.6f);
  for (const float shelf : {0.3f, 0.62f, 0.94f})  // what else is there
    for (float i = 0; i < 7; ++i) {
      const Vec2 box = p - Vec2{0.08f + 0.15f * i, shelf - 0.12f + 0.03f * Chance(i + 9 * shelf)};
      if (Box(box, 0.05f + 0.02f * Chance(i + 3), 0.06f + 0.03f * Chance(i + shelf)) < 1)
        color = Blend(color, Blend(c.second, c.main, Chance(i + 5 * shelf)), 0.14f);
      if (std::abs(p.y - shelf + 0.22f) < 0.008f) color = Blend(color, kBlack, 0.3f);
    }
  // One suitcase: its middle, half its width and height, and its tilt in radians, where a positive
  // one leans anticlockwise.
  struct Case {
    Vec2 at;
    float width, height, turn;
  };
  // Listed from the bottom of the pile to the top. The position in the list also picks the paint
  // and decides who goes without a handle, so a new or moved entry needs a look at both.
  static constexpr Case kCases[] = {{{0.5f, 0.14f}, 0.3f, 0.085f, 0},
                                    {{0.53f, 0.3f}, 0.25f, 0.07f, 0.04f},
                                    {{0.47f, 0.44f}, 0.27f, 0.065f, -0.03f},
                                    {{0.5f, 0.66f}, 0.22f, 0.07f, 0.07f},
                                    {{0.56f, 0.82f}, 0.16f, 0.065f, 0.24f}};
  // Needs an entry for each of kCases, since the loop below uses one index for both.
  const Color paints[] = {c.second, c.main, Blend(c.second, c.ground, 0.45f),
                          Blend(c.main, {0.9f, 0.35f, 0.25f}, 0.45f), Blend(c.second, kWhite, 0.3f)};
  // Painted before the suitcases, so the third, which reaches up to about 0.505, and the fourth,
  // which reaches down to about 0.59, cover the edges of the gap and leave a slit for the eyes.
  if (std::abs(p.x - 0.49f) < 0.18f && p.y > 0.48f && p.y < 0.62f) {  // the gap
    color = Blend(c.ground, kBlack, 0.6f);
    // Folding x around 0.49 gives both eyes from one test. The pupil's shift is folded too, so the
    // pupils sit slightly outwards and down.
    const Vec2 eye = Vec2{std::abs(p.x - 0.49f), p.y} - Vec2{0.065f, 0.55f};
    if (eye.Length() < 0.04f) color = {1, 0.95f, 0.7f};
    if ((eye - Vec2{0.005f, -0.008f}).Length() < 0.017f) color = kBlack;
  }
  for (size_t i = 0; i < std::size(kCases); ++i) {
    const Case& box = kCases[i];
    const Vec2 from = p - box.at;
    // Turns the point back by the tilt instead of turning the suitcase, so that everything below
    // can treat it as upright.
    const Vec2 q{from.x * std::cos(box.turn) + from.y * std::sin(box.turn),
                 from.y * std::cos(box.turn) - from.x * std::sin(box.turn)};
    // A ring around the middle of the upper edge, 0.045 wide to either side and flattened to 0.045
    // / 1.3, or about 0.035, in height. It lies outside the box and so must be tested before the
    // continue. The third suitcase has none, because it would stand in the gap before the eyes.
    const float handle = std::abs(Vec2{q.x, 1.3f * (q.y - box.height)}.Length() - 0.045f);
    if (q.y > box.height && handle < 0.009f && i != 2) color = Blend(c.ground, kBlack, 0.3f);
    if (Box(q, box.width, box.height) > 1) continue;
    color =
        Blend(paints[i], c.ground, 0.5f * Ease(-0.2f, 1, q.x / box.width) + 0.25f * Ease(0.2f, -1, q.y / box.height));
    if (std::abs(q.y - 0.15f * box.height) < 0.004f) color = Blend(color, kBlack, 0.4f);
    for (const float strap : {-0.55f, 0.55f}) {
      if (std::abs(q.x - strap * box.width) < 0.013f) color = Blend(color, c.ground, 0.55f);
      if (Box(q - Vec2{strap * box.width, 0.15f * box.height}, 0.019f, 0.016f) < 1) color = {0.98f, 0.85f, 0.5f};
    }
  }
  return color;
}
const Motif kCases("cases", Cases);

// It has opened by a hand's breadth.
Color Curtain(Vec2 p, const Palette& c) {
  // Half the width of the opening: 0.05 from p.y = 0.72 upwards, and about 0.19 at the bottom.
  // Without the max, the power would get a negative base above 0.72.
  const float side = std::abs(p.x - 0.5f), gap = 0.05f + 0.24f * std::pow(std::max(0.f, 0.72f - p.y), 1.6f);
  Color color = Blend({1, 0.95f, 0.75f}, c.main, 2.4f * side + 0.25f * Ease(0.2f, 0.9f, p.y));  // what shines out
  if (side > gap) {
    // Counts from 0 at the curtain's edge to 1 at the side of the picture, so the folds are
    // squeezed together where the opening is wider. The exponent below 1 makes them narrowest next
    // to the opening.
    const float across = (side - gap) / (0.5f - gap), fold = std::cos(kTurn * 4.5f * std::pow(across, 0.8f));
    color = Blend(c.second, Blend(c.ground, kBlack, 0.2f), 0.42f - 0.4f * fold + 0.3f * across);
    color = Light(color, c.main, 0.5f * std::exp(-26 * (side - gap)) + 0.05f * Ease(0.4f, 1, fold));
    if (side - gap < 0.011f) color = c.main;
  }
  const float hem = 0.8f - 0.075f * std::abs(std::sin(kTurn * 2 * p.x)) + 0.03f * side;  // the board and its scallops
  if (p.y > hem) {
    const float fold = std::cos(kTurn * 16 * p.x);
    color = Blend(Blend(c.second, kBlack, 0.1f), c.ground, 0.35f - 0.3f * fold + 0.5f * Ease(hem + 0.12f, hem, p.y));
    if (p.y < hem + 0.02f) color = Blend(c.main, c.ground, 0.2f + 0.2f * fold);
  }
  if (p.y > 0.93f) color = Blend(c.main, c.ground, 0.25f + 0.4f * Ease(0.02f, 0, std::abs(p.y - 0.935f)));
  if (p.y < 0.1f) {  // the boards, and the lights at their edge
    color = Blend(Blend(c.ground, c.second, 0.25f), kBlack, 0.4f * Ease(0.1f, 0, p.y));
    color = Light(color, c.main, 0.6f * std::exp(-9 * side) * Ease(0, 0.1f, p.y));
  }
  // The lamps come last, so their glow falls on the boards and the curtain alike.
  for (float i = 0; i < 7; ++i) {
    const float away = (p - Vec2{0.08f + 0.14f * i, 0.075f}).Length();
    color = Light(color, c.main, 0.55f * std::exp(-22 * away));
    if (away < 0.021f) color = {1, 0.96f, 0.8f};
  }
  return color;
}
const Motif kCurtain("curtain", Curtain);

// A harbour crane with a beak, on one leg, with a lamp.
Color Crane(Vec2 p, const Palette& c) {
  Color color = Blend(Blend(c.main, {1, 0.8f, 0.5f}, 0.25f), Blend(c.second, c.ground, 0.55f), Ease(0.1f, 0.75f, p.y));
  const float sun = (p - Vec2{0.32f, 0.3f}).Length();
  color = Light(color, c.main, 0.5f * std::exp(-7 * std::max(0.f, sun - 0.15f)));
  if (sun < 0.15f) color = Blend({1, 0.86f, 0.55f}, c.main, Ease(0.42f, 0.16f, p.y));
  // Nine columns of uneven height make the skyline. Right of 0.55 they vary only a fifth as much,
  // which keeps the ground near 0.2, where the crane's leg begins.
  const float quay = 0.2f + 0.05f * Chance(std::floor(p.x * 9)) * (p.x < 0.55f ? 1.f : 0.2f);
  if (p.y < quay) color = Blend(c.ground, kBlack, 0.1f);
  const Color steel = Blend(c.ground, kBlack, 0.35f), bright = Blend(c.second, kWhite, 0.1f);
  // Measures the point along the girder, from 0 to 1, and across it, and changes the colour only
  // on the two rims and on the crossed struts between them. A cell is 2.2 half-widths long, so
  // thicker girders get larger crosses. The ends must differ, or the length it divides by is 0.
  const auto bar = [&](Vec2 from, Vec2 to, float wide, Color paint) {  // a girder
    const Vec2 way = to - from;
    const float length = way.Length(), along = ((p - from).x * way.x + (p - from).y * way.y) / (length * length);
    const float off = ((p - from).x * way.y - (p - from).y * way.x) / length;
    if (along < 0 || along > 1 || std::abs(off) > wide) return;
    const float cell = Share(along * length / (2.2f * wide)),
                cross = std::abs(std::abs(2 * cell - 1) - std::abs(off / wide));
    if (wide - std::abs(off) < 0.006f || cross < 0.2f) color = paint;
  };
  bar({0.66f, 0.2f}, {0.66f, 0.7f}, 0.036f, steel);    // the leg
  bar({0.66f, 0.68f}, {0.88f, 0.57f}, 0.022f, steel);  // its counterweight
  bar({0.66f, 0.66f}, {0.3f, 0.86f}, 0.03f, steel);    // the neck
  if (Box(p - Vec2{0.89f, 0.55f}, 0.045f, 0.05f) < 1) color = steel;
  // Covers the place where leg, neck and counterweight meet, so it has to follow them.
  if (Box(p - Vec2{0.66f, 0.68f}, 0.06f, 0.05f) < 1) color = bright;
  const Vec2 head = p - Vec2{0.3f, 0.86f};
  // Half the beak's thickness, which shrinks to 0 at head.x = -0.25, the tip. The head is painted
  // afterwards and hides the blunt end.
  const float beak = 0.034f * (1 + (head.x + 0.05f) / 0.2f);
  if (head.x < -0.03f && head.x > -0.25f && std::abs(head.y + 0.12f * (head.x + 0.05f)) < beak) color = c.main;
  if (head.Length() < 0.065f) color = bright;
  if ((head - Vec2{-0.012f, 0.014f}).Length() < 0.017f) color = {1, 0.95f, 0.75f};
  const Vec2 lamp{0.115f, 0.46f};  // what is worth it
  // The cable stops at the beak's lower edge: at x = 0.115 head.x is -0.185, the beak's middle
  // lies at 0.86 + 0.016 and half its thickness is 0.011, which gives 0.865. Moving the lamp
  // sideways or the head means working this out again.
  if (std::abs(p.x - lamp.x) < 0.003f && p.y > lamp.y && p.y < 0.865f) color = steel;
  color = Light(color, {1, 0.75f, 0.35f}, 0.85f * std::exp(-13 * (p - lamp).Length()));
  if (Box(p - lamp, 0.032f, 0.045f) < 1) color = {1, 0.94f, 0.7f};
  if (std::abs(std::abs(p.y - lamp.y) - 0.048f) < 0.007f && std::abs(p.x - lamp.x) < 0.036f) color = steel;
  return color;
}
const Motif kCrane("crane", Crane);

// A reef that is grown from gramophone horns.
Color Horns(Vec2 p, const Palette& c) {
  Color color = Night(p, c);
  const float moon = (p - Vec2{0.8f, 0.84f}).Length();
  color = Light(color, c.main, 0.3f * std::exp(-10 * std::max(0.f, moon - 0.05f)));
  if (moon < 0.05f) color = {1, 0.95f, 0.82f};
  struct Horn {
    Vec2 at;
    float size;
  };
  // From back to front: a later horn covers and shades the earlier ones, so the large one in the
  // middle stands last.
  static constexpr Horn kHorns[] = {{{0.5f, 0.72f}, 0.1f},   {{0.34f, 0.66f}, 0.09f}, {{0.66f, 0.64f}, 0.095f},
                                    {{0.2f, 0.52f}, 0.1f},   {{0.82f, 0.5f}, 0.1f},   {{0.5f, 0.55f}, 0.14f},
                                    {{0.33f, 0.44f}, 0.13f}, {{0.69f, 0.42f}, 0.14f}, {{0.1f, 0.34f}, 0.1f},
                                    {{0.92f, 0.32f}, 0.1f},  {{0.18f, 0.25f}, 0.13f}, {{0.84f, 0.23f}, 0.13f},
                                    {{0.5f, 0.3f}, 0.2f}};
  for (const Horn& horn : kHorns) {
    const Vec2 q = (p - horn.at) * (1 / horn.size);
    const float away = q.Length(), angle = std::atan2(q.y, q.x) / kTurn;
    // Eight petals around the rim, turned by the horn's own x so that they don't all look alike.
    // Four whole waves to a turn also hide the jump of atan2 on the left.
    const float petal = std::abs(std::sin(kTurn * 4 * (angle + horn.at.x))), edge = 0.9f + 0.13f * petal;
    color = Blend(color, kBlack, 0.45f * Ease(edge + 0.3f, edge, away));  // each throws a shadow on those behind
    if (away > edge) continue;
    color = Blend(Blend(c.main, kWhite, 0.25f), Blend(c.main, c.ground, 0.75f),
                  Ease(1, 0.2f, away) + 0.3f * (0.5f - 0.5f * q.y));
    color = Blend(color, Blend(c.main, c.ground, 0.5f), 0.5f * Ease(0.25f, 0, petal) * Ease(0.25f, 0.6f, away));
    if (away > edge - 0.07f) color = Blend(color, {1, 0.92f, 0.7f}, 0.7f);
    if (away < 0.2f) color = Blend(c.ground, kBlack, 0.5f);
  }
  // The far swell comes first, and the near one, with its crest about 0.07 lower, is laid over it.
  for (float near = 0; near < 2; ++near) {
    const float crest = 0.14f - 0.07f * near + 0.012f * std::sin(kTurn * (p.x * (2.4f - near) + 0.3f * near));
    if (p.y > crest) continue;
    color = Blend(Blend(c.second, c.ground, 0.2f + 0.4f * near), c.ground, 6 * (crest - p.y));
    color = Light(color, c.main, 0.5f * std::exp(-150 * (crest - p.y)));
  }
  return color;
}
const Motif kHorns("horns", Horns);

// A wave that curls over a pearl.
Color Tide(Vec2 p, const Palette& c) {
  const Vec2 pearl{0.56f, 0.5f};
  Color color = Blend(Blend(c.second, c.ground, 0.45f), Blend(c.ground, kBlack, 0.2f), Ease(0.1f, 1, p.y));
  const Vec2 q = p - pearl;
  // Share joins the two ends of atan2 on the left, where both give 0.3. The top comes at 0.55 and
  // the right at 0.8.
  const float away = q.Length(),
              turn = Share(-0.2f - std::atan2(q.y, q.x) / kTurn);  // from below, over the left and the top
  // The arm of the wave winds inwards and gets thinner on its way, from 0.222 at the start to
  // 0.033 at 0.9, where it is cut off. The last 0.012 keeps the thickness above 0, and so the
  // division for depth below.
  const float outer = 0.44f - 0.27f * turn, inner = outer - 0.21f * (1 - turn) - 0.012f;
  const float sea = 0.2f + 0.11f * std::exp(-std::pow((p.x - 0.48f) / 0.26f, 2.f)) + 0.012f * std::sin(kTurn * 2 * p.x);
  const bool curl = turn < 0.9f && away < outer && away > inner && p.y > sea;
  if (curl || p.y < sea) {
    // Both cases start at 0 on the surface, so the same shading and the same line of foam serve
    // the curl and the sea.
    const float depth = curl ? (outer - away) / (outer - inner) : 3 * (sea - p.y);
    color = Blend(Blend(c.second, kWhite, 0.25f), Blend(c.second, c.ground, 0.7f), depth);
    const float stripe = std::sin(kTurn * (curl ? 2.6f * depth + 0.8f * turn : 9 * (sea - p.y) + 0.5f * p.x));
    color = Light(color, c.main, 0.13f * Ease(0.5f, 1, stripe));
    if (depth < 0.1f) color = Blend(c.main, color, Ease(0.05f, 0.1f, depth));
  }
  for (float i = 0; i < 22; ++i) {  // spray
    const Vec2 drop{0.3f + 0.62f * Chance(i + 2), 0.72f + 0.23f * Chance(i + 40)};
    if ((p - drop).Length() < 0.003f + 0.006f * Chance(i + 70)) color = Blend(color, c.main, 0.8f);
  }
  const Color shine{1, 0.79f, 0.87f};
  color = Light(color, shine, 0.7f * std::exp(-13 * std::max(0.f, away - 0.07f)));
  if (away < 0.075f) {
    color = Blend(kWhite, shine, 9 * (q - Vec2{-0.02f, 0.025f}).Length());
    // One eye folded onto both sides; only the lower half of its ring is drawn, so the eyes look
    // closed.
    const Vec2 eye = Vec2{std::abs(q.x), q.y} - Vec2{0.026f, 0.004f};
    if (eye.y < 0 && std::abs(eye.Length() - 0.013f) < 0.0035f) color = c.ground;
  }
  return color;
}
const Motif kTide("tide", Tide);

// A ship's bell, and its stroke on the way out.
Color Bell(Vec2 p, const Palette& c) {
  const Vec2 from = p - Vec2{0.5f, 0.42f};
  Color color = Blend(Blend(c.ground, c.second, 0.4f), Blend(c.ground, kBlack, 0.35f), 1.5f * from.Length());
  // Four rings, at 0.3 to 0.6 from the middle, each weaker than the one inside it. The bell is
  // painted over them.
  for (float i = 0; i < 4; ++i) {
    const float ring = std::abs(from.Length() - 0.3f - 0.1f * i);
    color = Light(color, c.main, (0.5f - 0.1f * i) * Ease(0.012f, 0, ring) + 0.12f * std::exp(-60 * ring));
  }
  const Vec2 q = from * (1 / 0.27f);
  const Color rope{0.65f, 0.4f, 1};
  const Vec2 loop = Vec2{std::abs(q.x), q.y} - Vec2{0.3f, 1.18f};  // its rope is tied in a bow
  if (std::abs(Vec2{loop.x, 1.7f * (loop.y - 0.25f * loop.x)}.Length() - 0.24f) < 0.055f) color = rope;
  if (std::abs(q.x) < 0.05f && q.y > 1.2f) color = rope;
  if ((q - Vec2{0, 1.16f}).Length() < 0.1f) color = Blend(rope, kWhite, 0.25f);
  if ((q - Vec2{0.04f, -0.93f}).Length() < 0.15f) color = Blend(c.second, c.ground, 0.5f);  // the clapper
  // Height runs from 0 at the mouth to 1 at the crown. The fifth power flares only the rim: half
  // the width is 0.98 at the mouth, about 0.55 halfway up and 0.46 at the top, before the shoulder
  // rounds it off.
  const float height = (q.y + 0.8f) / 1.8f,
              wide = 0.46f + 0.16f * (1 - height) + 0.36f * std::pow(std::max(0.f, 1 - height), 5.f);
  const float shoulder = height > 0.75f ? std::sqrt(std::max(0.f, 1 - std::pow((height - 0.75f) / 0.25f, 2.f))) : 1;
  if (height > 0 && height < 1 && std::abs(q.x) < wide * shoulder) {
    // The test above lets a point in only if the half-width is greater than |q.x|, so this never
    // divides by 0 and stays between -1 and 1.
    const float round = q.x / (wide * shoulder);
    color = Blend(Blend(c.second, kWhite, 0.18f), Blend(c.second, c.ground, 0.8f),
                  0.15f + 0.75f * Ease(-0.3f, 1, round) + 0.3f * Ease(-0.7f, -1, round));
    color = Light(color, c.main, 0.28f * std::exp(-std::pow((round + 0.45f) / 0.16f, 2.f)));
    for (const float band : {0.1f, 0.16f, 0.7f})
      if (std::abs(height - band) < 0.012f) color = Blend(color, c.main, 0.75f);
  }
  return color;
}
const Motif kBell("bell", Bell);

// Two profiles that look away from each other; between them runs the sand.
Color Echo(Vec2 p, const Palette& c) {
  const auto profile = [](float y) {  // how far a face reaches out: brow, nose, lips, chin
    const float nose =
        0.075f * std::exp(-std::pow((y - 0.5f) / 0.045f, 2.f)) + 0.03f * Ease(0.46f, 0.62f, y) * Ease(0.9f, 0.6f, y);
    const float lips = 0.035f * std::exp(-std::pow((y - 0.41f) / 0.018f, 2.f)) +
                       0.032f * std::exp(-std::pow((y - 0.365f) / 0.02f, 2.f));
    const float chin = 0.05f * std::exp(-std::pow((y - 0.28f) / 0.04f, 2.f));
    const float skull = 0.2f * std::sqrt(std::max(0.f, 1 - std::pow((y - 0.55f) / 0.33f, 2.f)));
    const float neck = 0.13f + 0.5f * std::pow(std::max(0.f, 0.17f - y), 1.2f);
    // Nose, lips and chin count only where there is a skull to carry them. Above it the result is
    // 0, which no distance from the middle is below, so nothing is painted there.
    return std::max(skull > 0 ? skull + nose + lips + chin : 0, y < 0.3f ? neck : 0);
  };
  const float side = std::abs(p.x - 0.5f);
  Color color =
      Blend(Blend(c.ground, c.second, 0.55f), Blend(c.ground, kBlack, 0.3f), 1.7f * (p - Vec2{0.5f, 0.5f}).Length());
  // The largest copy goes first and the face itself last, so it covers the middle of all its
  // echoes. Each is scaled around a height of 0.52, the widest by 1.85.
  for (float i = 5; i >= 0; --i) {  // the same once more, fainter each time
    const float larger = 1 + 0.17f * i, edge = larger * profile(0.52f + (p.y - 0.52f) / larger);
    if (side < edge)
      color = i > 0 ? Blend(color, Blend(c.second, c.main, 0.12f * (5 - i)), 0.3f)
                    : Blend(c.main, c.second, 0.15f + 0.5f * Ease(0.9f, 0.2f, p.y));
  }
  const Vec2 eye = Vec2{side, p.y} - Vec2{0.185f, 0.565f};
  if (eye.y < 0 && std::abs(eye.Length() - 0.026f) < 0.006f) color = c.ground;
  // The hourglass.
  const Vec2 q = (p - Vec2{0.5f, 0.53f}) * (1 / 0.17f);
  // Half the width of the glass: 0.08 at the neck and about 0.41 at 0.75, then rounded off.
  // Dividing by 0.28 rather than 0.25 leaves it open by about 0.27 at the ends, where the lids
  // close it.
  const float glass =
      0.08f +
      0.42f * std::pow(std::abs(q.y), 0.8f) *
          (std::abs(q.y) > 0.75f ? std::sqrt(std::max(0.f, 1 - std::pow((std::abs(q.y) - 0.75f) / 0.28f, 2.f))) : 1);
  const Color sand{0.49f, 0.94f, 1};
  if (std::abs(q.y) < 1 && std::abs(q.x) < glass) {
    color = Blend(c.ground, c.second, 0.35f);
    // Below the neck the sand is a heap with its peak at -0.5, sloping down to the sides; above it
    // the sand lies level, up to 0.55.
    const bool lies = q.y < 0 ? q.y < -0.5f - 0.5f * std::abs(q.x) : q.y < 0.55f && q.y > 0.02f;
    if (lies || std::abs(q.x) < 0.025f) color = sand;
    if (glass - std::abs(q.x) < 0.05f) color = Blend(color, kWhite, 0.7f);
  }
  if (std::abs(std::abs(q.y) - 1.04f) < 0.07f && std::abs(q.x) < 0.52f) color = Blend(c.second, c.ground, 0.4f);
  return Light(color, sand, 0.22f * std::exp(-2.2f * q.Length()));
}
const Motif kEcho("echo", Echo);

}  // namespace
