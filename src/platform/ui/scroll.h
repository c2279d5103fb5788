#pragma once
// A view on something larger: its first child, which fingers move and which ends at its edges. In a layout:
//
//   scroll songs fill
//     column rows left=0 right=0 fit spacing=16

#include "platform/tree/view.h"

namespace platform {

class ScrollPart : public Component, public Touchable {
 public:
  bool horizontal = false, inertia = true;
  float speed = 0;         // units a second, 0 at rest
  Signal<float> scrolled;  // with the offset
  Signal<> drag_began, drag_ended;
  Signal<> pulled;  // let go far beyond its end: more is wanted

  Object Content() const;  // a column, when the layout has none
  float ViewLength() const;
  float ContentLength() const;
  float Room() const { return std::max(0.f, ContentLength() - ViewLength()); }
  float Offset() const { return offset_; }  // from the top or left; beyond 0 to Room() while it is pulled past its edge
  void SetOffset(float offset);             // at once, as far as there is room
  void Move(float offset);                  // the same without a limit

  void Press(const Finger& finger) override;
  bool Drag(const Finger& finger) override;
  void Release(const Finger& finger, bool inside) override;
  void Cancel() override;

 protected:
  Task<> Start() override {
    Move(offset_);
    return {};
  }
  void Frame() override;

 private:
  Vec2 ToLocal(const Finger& finger) const { return object.ToScreen().Inverse() * finger.point; }
  float offset_ = 0, seen_ = 0;
  Vec2 last_;
  bool dragged_ = false;
};

class Scroll : public Widget<ScrollPart> {
 public:
  Scroll() = default;
  explicit Scroll(Object object);
  Object Content() const { return part() ? part()->Content() : Object(); }
  float Position() const;  // 0 bottom or left, 1 top or right
  void SetPosition(float position) const;
  void OnScroll(std::function<void(float offset)> action) const;
  void OnPull(std::function<void()> action) const;  // let go far beyond its end: more is wanted
};
template <>
inline constexpr const char* kWidgetKind<Scroll> = "scroll";

// The mouse's wheel, in notches to the right and down: the innermost view there that can still go that way follows.
void TurnWheel(Vec2 screen_point, Vec2 notches);

}  // namespace platform
