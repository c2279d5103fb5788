#pragma once
// Drawn figures: outlines with smooth curves, sharp at any size. A closed one is filled, an open one is a line.
//
//   path hair d="M-40 0 C-40 60 40 60 40 0 Q0 20 -40 0 Z" color=#FFB03B lower=#E0702B line=5 edge=#1B1426
//   path mouth d="M-8 0 Q0 -6 8 0" color=#1B1426 line=4
//
// The letters are those of vector pictures: M to a point, L line, H and V across and up, Q and C curves, S a smooth
// curve on, Z closes; small letters count from the last point. y points up. The object's place is the figure's origin,
// about which it turns.

#include <optional>
#include <string_view>
#include <vector>

#include "platform/draw/screen.h"

namespace platform {

class PathPart : public Graphic {
 public:
  PathPart() { catches = false; }
  std::optional<Color> lower;  // the colour at the lower end of the filling
  Color edge{0, 0, 0, 0};      // of a closed figure's outline

  void SetPath(std::string_view d);  // throws std::invalid_argument
  void SetLine(float width);

  void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) override;
  Rect Place() const override { return bounds_; }

 private:
  struct Outline {
    std::vector<Vec2> points;
    bool closed = false;
  };
  struct Corner {  // of the triangles that are drawn
    Vec2 at, out;  // out: half a pixel towards the outside, whatever the size
    float low = 0;
    enum Kind : uint8_t { Inner, Edge } kind = Inner;
    bool soft = false;  // fades to nothing, for a smooth rim
  };
  void Measure();
  void Build();  // when it is drawn first
  void Fill(const Outline& outline);
  void Stroke(const Outline& outline);
  uint16_t Add(Corner corner);
  void Triangle(uint16_t a, uint16_t b, uint16_t c) { triangles_.insert(triangles_.end(), {a, b, c}); }

  std::vector<Outline> outlines_;
  float line_ = 0;
  Rect bounds_;
  bool built_ = false;
  std::vector<Corner> corners_;
  std::vector<uint16_t> triangles_;
};

}  // namespace platform
