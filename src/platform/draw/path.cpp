/*
 * Turns the text of a path into triangles with smooth rims. SetPath reads it through Pen into
 * outlines of straight pieces, and Measure finds their bounds and marks the triangles as out of
 * date. The first Draw after that calls Build, where Fill and Stroke make corners and triangles in
 * the figure's own units. Each corner keeps its half-pixel shift apart from its place, so Draw can
 * fit the rim to any scale without building again.
 */
#include "platform/draw/path.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <stdexcept>
#include <string>

namespace platform {
namespace {

constexpr float kTolerance = 0.2f;  // how far a curve's straight pieces may lie beside it
// A piece gives at most 24 points and an outline one more for its start, so at most 10000 points
// count. With 2 corners each for the filling and 4 for the line that makes 60000, below 65536.
constexpr int kMostPieces = 400;    // keeps the corners' numbers within 16 bits

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
Vec2 Direction(Vec2 from, Vec2 to) {
  const Vec2 way = to - from;
  // Points that coincide give a zero vector instead of a division by zero.
  return way * (1 / std::max(way.Length(), 1e-6f));
}

// Reads the letters and numbers of a path.
class Pen {
 public:
  explicit Pen(std::string_view text) : text_(text) {}

  // The caller passes the last letter in, and it stays if a number follows, so "L 1 2 3 4" draws
  // two lines. At the start and after Z there is nothing to repeat, and a number is refused.
  bool Letter(char& letter) {  // or more numbers for the last one
    SkipGaps();
    if (text_.empty()) return false;
    if (std::string_view("MmLlHhVvQqCcSsZz").find(text_[0]) != std::string_view::npos) {
      letter = text_[0];
      text_.remove_prefix(1);
    } else if (letter == 0 || letter == 'Z' || letter == 'z') {
      throw std::invalid_argument("a path begins with M; unexpected '" + std::string(text_.substr(0, 8)) + "'");
    }
    return true;
  }
  float Number() {
    SkipGaps();
    float number = 0;
    // Reads only as far as the number goes, so "-8-6" gives two numbers without a gap. It also
    // accepts "inf" and "nan", which the next check refuses.
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), number);
    if (error != std::errc() || !std::isfinite(number))
      throw std::invalid_argument("a path lacks a number before '" + std::string(text_.substr(0, 8)) + "'");
    text_.remove_prefix(size_t(end - text_.data()));
    return number;
  }
  Vec2 Point(Vec2 from) {
    const float x = Number();
    return from + Vec2{x, Number()};
  }

 private:
  void SkipGaps() { text_.remove_prefix(std::min(text_.find_first_not_of(" ,\n"), text_.size())); }
  std::string_view text_;
};

void Curve(std::vector<Vec2>& points, Vec2 a, Vec2 b, Vec2 to) {
  // A copy, since push_back may move the points.
  const Vec2 from = points.back();
  const Vec2 bend = from - a - a + b, other = a - b - b + to;
  // The error shrinks with the square of the count, hence the root. For a curve from (-40, 0) by
  // (-40, 60) and (40, 60) to (40, 0) both lengths are 100, so the root of 375, about 19.4, gives
  // 20 pieces. A straight one needs a single piece.
  const float steps = std::sqrt(0.75f * std::max(bend.Length(), other.Length()) / kTolerance);
  const int count = std::clamp(int(std::ceil(steps)), 1, 24);
  for (int i = 1; i <= count; ++i) {
    const float t = float(i) / float(count);
    points.push_back(Mix(Mix(Mix(from, a, t), Mix(a, b, t), t), Mix(Mix(a, b, t), Mix(b, to, t), t), t));
  }
}

// The triangles of a polygon that runs counter-clockwise, by cutting off its ears.
template <class Cut>
void Triangulate(std::span<const Vec2> points, Cut cut) {
  std::vector<uint16_t> left(points.size());
  for (size_t i = 0; i < left.size(); ++i) left[i] = uint16_t(i);
  for (size_t i = 0, misses = 0; left.size() > 2;) {
    const size_t count = left.size(), before = (i + count - 1) % count, after = (i + 1) % count;
    const Vec2 a = points[left[before]], b = points[left[i]], c = points[left[after]];
    const auto inside = [&](uint16_t other) {
      const Vec2 p = points[other];
      // Points at the same place as a corner do not count, or an outline that touches itself there
      // would block its own ears.
      return p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 &&
             Cross(a - c, p - c) >= 0;
    };
    const bool ear = Cross(b - a, c - b) >= 0 && std::ranges::none_of(left, inside);
    // After a full round without an ear a corner is cut off regardless, so the loop ends for every
    // outline.
    if (ear || misses > count) {  // a polygon that crosses itself has none in the end
      cut(left[before], left[i], left[after]);
      left.erase(left.begin() + long(i));
      // The next corner has moved into this place; past the end it goes on at the front.
      i = i >= left.size() ? 0 : i;
      misses = 0;
    } else {
      i = after;
      ++misses;
    }
  }
}

}  // namespace

void PathPart::SetPath(std::string_view d) {
  outlines_.clear();
  Pen pen(d);
  Vec2 at, handle;
  int pieces = 0;
  for (char letter = 0; pen.Letter(letter);) {
    // Small letters count from the last point, capitals from the origin.
    const Vec2 base = letter >= 'a' ? at : Vec2();
    const char kind = letter >= 'a' ? char(letter - 32) : letter;
    if (outlines_.empty() && kind != 'M') throw std::invalid_argument("a path begins with M");
    if (kind == 'M') {
      at = handle = pen.Point(base);
      outlines_.push_back({{at}});
      letter = letter == 'M' ? 'L' : 'l';  // more points are lines
      continue;
    }
    auto& [points, closed] = outlines_.back();
    if (closed) throw std::invalid_argument("after Z a path goes on with M");
    if (kind == 'Z') {
      closed = true;
      at = points.front();
      // A last point on top of the first would make a side without length, and so without a
      // direction.
      if (points.size() > 1 && (points.back() - at).Length() < 1e-3f) points.pop_back();
      continue;
    }
    // The last handle mirrored about the current point, as S needs it: at (40, 0) with handle (40,
    // 60) this is (40, -60). After a line the handle is the point itself, so the mirrored one is
    // too.
    Vec2 first = at + at - handle, second, to;
    if (kind == 'L') to = second = pen.Point(base);
    else if (kind == 'H') to = second = {base.x + pen.Number(), at.y};
    else if (kind == 'V') to = second = {at.x, base.y + pen.Number()};
    else if (kind == 'Q') {
      const Vec2 bend = pen.Point(base);
      to = pen.Point(base);
      // The same curve with two handles, each two thirds of the way to the single one. From (-8,
      // 0) by (0, -6) to (8, 0) they are about (-2.7, -4) and (2.7, -4).
      first = Mix(at, bend, 2 / 3.f);
      second = Mix(to, bend, 2 / 3.f);
    } else {
      if (kind == 'C') first = pen.Point(base);
      second = pen.Point(base);
      to = pen.Point(base);
    }
    if (kind == 'L' || kind == 'H' || kind == 'V') points.push_back(to);
    else Curve(points, first, second, to);
    at = to;
    handle = second;
    if (++pieces > kMostPieces) throw std::invalid_argument("a path with too many points");
  }
  Measure();
}

void PathPart::SetLine(float width) {
  line_ = width;
  Measure();
}

void PathPart::Measure() {
  built_ = false;
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Outline& outline : outlines_)
    for (const Vec2 p : outline.points) {
      low = {std::min(low.x, p.x), std::min(low.y, p.y)};
      high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
  const float rim = line_ / 2;
  // Half the line lies outside the points on each side: x from -40 to 40 with a line of 5 gives
  // -42.5 and a width of 85.
  bounds_ = outlines_.empty() ? Rect() : Rect{low.x - rim, low.y - rim, high.x - low.x + line_, high.y - low.y + line_};
}

void PathPart::Build() {
  built_ = true;
  corners_.clear();
  triangles_.clear();
  for (const Outline& outline : outlines_) {
    // The filling comes first so that the line is drawn over it.
    if (outline.closed) Fill(outline);
    if (line_ > 0) Stroke(outline);
  }
}

uint16_t PathPart::Add(Corner corner) {
  // 0 at the top of the bounds and 1 at the bottom, so Measure must have run before. A figure
  // without height gets 0.
  corner.low = bounds_.h > 0 ? std::clamp((bounds_.Top() - corner.at.y) / bounds_.h, 0.f, 1.f) : 0;
  corners_.push_back(corner);
  return uint16_t(corners_.size() - 1);
}

void PathPart::Fill(const Outline& outline) {
  std::vector<Vec2> points = outline.points;
  float area = 0;
  for (size_t i = 0; i < points.size(); ++i) area += Cross(points[i], points[(i + 1) % points.size()]);
  if (points.size() < 3) return;
  // Both the ears and the outward direction below rely on counter-clockwise points.
  if (area < 0) std::ranges::reverse(points);

  const auto first = uint16_t(corners_.size());
  const size_t count = points.size();
  for (size_t i = 0; i < count; ++i) {
    const Vec2 in = Direction(points[(i + count - 1) % count], points[i]),
               on = Direction(points[i], points[(i + 1) % count]);
    // The sum of both sides' normals, pointing right of the way and so outwards.
    const Vec2 middle{in.y + on.y, -in.x - on.x};
    // Length 1 as a rule, but shorter where the path almost turns back on itself and the sum has
    // no clear direction.
    const Vec2 out = middle * (1 / std::max(middle.Length(), 0.5f));
    // Each point gets two corners, half a pixel inside and half a pixel outside. The even numbers
    // are the solid ones, hence the doubled indices below.
    Add({points[i], out * -0.5f});
    Add({.at = points[i], .out = out * 0.5f, .soft = true});
  }
  Triangulate(points, [&](uint16_t a, uint16_t b, uint16_t c) {
    Triangle(uint16_t(first + a * 2), uint16_t(first + b * 2), uint16_t(first + c * 2));
  });
  if (line_ > 0 && edge.a > 0) return;  // the outline hides the rim
  for (size_t i = 0; i < count; ++i) {
    const auto a = uint16_t(first + i * 2), b = uint16_t(first + (i + 1) % count * 2);
    Triangle(a, a + 1, b);
    Triangle(b, a + 1, b + 1);
  }
}

// A band along the points with a smooth rim on both sides, its open ends round.
void PathPart::Stroke(const Outline& outline) {
  std::vector<Vec2> points = outline.points;
  if (points.size() < 2) return;
  const float half = line_ / 2;
  const auto kind = outline.closed ? Corner::Edge : Corner::Inner;
  if (!outline.closed) {  // the ends reach out, growing narrower
    const Vec2 first = Direction(points[1], points[0]), last = Direction(points[points.size() - 2], points.back());
    // Together with the reaches below this makes a rounded end. With a line of 4, the band is 2 to
    // each side at the end point, 1.44 at 1.4 beyond it and 0.5 at the tip, 2 beyond.
    points.insert(points.begin(), {points[0] + first * half, points[0] + first * (half * 0.7f)});
    points.insert(points.end(), {points.back() + last * (half * 0.7f), points.back() + last * half});
  }
  const size_t count = points.size();
  const auto first = uint16_t(corners_.size());
  for (size_t i = 0; i < count; ++i) {
    const bool begins = !outline.closed && i == 0, ends = !outline.closed && i + 1 == count;
    const Vec2 before = points[(i + count - 1) % count], after = points[(i + 1) % count];
    const Vec2 in = begins ? Direction(points[i], after) : Direction(before, points[i]);
    const Vec2 on = ends ? in : Direction(points[i], after);
    const Vec2 middle{in.y + on.y, -in.x - on.x};
    const float length = std::max(middle.Length(), 0.9f);  // a sharp corner is cut off
    // Keeps the band equally wide around corners: on a straight way middle has length 2 and out 1;
    // at a right angle both are about 1.41.
    const Vec2 out = middle * (2 / (length * length));
    float reach = half;
    if (!outline.closed && (i == 1 || i + 2 == count)) reach = half * 0.72f;
    if (begins || ends) reach = half * 0.25f;
    // Four corners per point: solid and soft on one side, then solid and soft on the other.
    Add({points[i] + out * reach, out * -0.5f, 0, kind});
    Add({points[i] + out * reach, out * 0.5f, 0, kind, true});
    Add({points[i] - out * reach, out * 0.5f, 0, kind});
    Add({points[i] - out * reach, out * -0.5f, 0, kind, true});
  }
  // A closed outline also joins its last point to the first; an open one stops before that.
  for (size_t i = 0; i + (outline.closed ? 0 : 1) < count; ++i) {
    const auto a = uint16_t(first + i * 4), b = uint16_t(first + (i + 1) % count * 4);
    // The solid middle, then the soft rim on either side.
    for (const auto& [x, y] : {std::pair{0, 2}, {0, 1}, {2, 3}}) {
      Triangle(uint16_t(a + x), uint16_t(a + y), uint16_t(b + x));
      Triangle(uint16_t(b + x), uint16_t(a + y), uint16_t(b + y));
    }
  }
}

void PathPart::Draw(DrawList& list, const Transform& at, const Rect&, Color tint) {
  if (!built_) Build();
  // Shared by all figures to save allocations, so Draw must not run on two threads at once.
  static std::vector<Vertex> vertices;  // of one figure after the other
  // The size of a screen pixel in the figure's units: at double scale it is 0.5, and a shift of
  // half a pixel becomes 0.25.
  const float scale = std::sqrt(std::abs(at.a * at.d - at.b * at.c)), pixel = scale > 0 ? 1 / scale : 0;
  // How much the tint fades the figure's own colour; lower and edge fade by the same share.
  const float share = color.a > 0 ? tint.a / color.a : 0;
  const Color low = lower ? lower->WithAlpha(lower->a * share) : tint, rim = edge.WithAlpha(edge.a * share);
  const bool plain = low == tint;
  vertices.resize(corners_.size());
  for (size_t i = 0; i < corners_.size(); ++i) {
    const Corner& corner = corners_[i];
    Color shade = corner.kind == Corner::Edge ? rim : plain ? tint : Mix(tint, low, corner.low);
    // Only the alpha goes to 0; the colour stays, so the rim fades without changing its hue.
    if (corner.soft) shade.a = 0;
    vertices[i] = {at * (corner.at + corner.out * pixel), {}, shade};
  }
  list.Triangles(vertices, triangles_);
}

}  // namespace platform
