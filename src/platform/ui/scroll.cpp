#include "platform/ui/scroll.h"

#include <algorithm>

#include "platform/tree/layout.h"

namespace platform {
namespace {

constexpr float kDragStart = 16;         // a finger that moves less is a tap
constexpr float kPullResistance = 0.5f;  // past the edge the content follows half as far
constexpr float kSlowDown = 0.135f;      // the share of the speed that is left after a second
constexpr float kReturnRate = 12;        // 1/s: how fast it comes back to its edge
constexpr float kPull = 100;             // beyond the end
constexpr float kNotch = 160;            // of the mouse's wheel

const LayoutKind kScroll("scroll", [](Object o) { Scroll{o}; });
const LayoutWord kHorizontal("horizontal",
                             [](Object o, const LayoutValue& v) { o.GetOrAdd<ScrollPart>()->horizontal = v.Flag(); });
const LayoutWord kInertia("inertia",
                          [](Object o, const LayoutValue& v) { o.GetOrAdd<ScrollPart>()->inertia = v.Flag(); });

}  // namespace

Object ScrollPart::Content() const {
  if (object && !object.ChildCount()) {
    const Object made = Object::Make("content", object);
    made.SetAnchors({0, 0}, {1, 1});
    auto* group = made.Add<LayoutGroup>();
    group->kind = horizontal ? LayoutGroup::Kind::Row : LayoutGroup::Kind::Column;
    group->fit = true;
  }
  return object.Child(0);
}

float ScrollPart::ViewLength() const { return horizontal ? object.Size().x : object.Size().y; }
float ScrollPart::ContentLength() const { return horizontal ? Content().Size().x : Content().Size().y; }

void ScrollPart::Move(float offset) {
  Node* content = Content().node();
  if (!content) return;
  // Hung by its start, the content may grow without moving what is seen.
  const float start = horizontal ? 0 : 1;
  const auto axis = horizontal ? &Vec2::x : &Vec2::y;
  if (content->anchor_min.*axis != start || content->anchor_max.*axis != start || content->pivot.*axis != start) {
    const float length = content->Size().*axis;
    content->anchor_min.*axis = content->anchor_max.*axis = content->pivot.*axis = start;
    content->size_offset.*axis = length;
  }
  content->position.*axis = horizontal ? -offset : offset;
  if (std::exchange(offset_, offset) != offset) scrolled(offset);
}

void ScrollPart::SetOffset(float offset) {
  LayOut(Content());
  speed = 0;
  Move(std::clamp(offset, 0.f, Room()));
}

void ScrollPart::Press(const Finger& finger) {
  last_ = ToLocal(finger);
  speed = 0;
}

bool ScrollPart::Drag(const Finger& finger) {
  const Vec2 now = ToLocal(finger), moved = now - last_;
  const float along = horizontal ? -moved.x : moved.y, across = horizontal ? moved.y : moved.x;
  if (!dragged_) {
    if (std::abs(along) < kDragStart || std::abs(along) < std::abs(across)) return false;
    dragged_ = true;
    seen_ = offset_;
    last_ = now;
    drag_began();
    return true;
  }
  last_ = now;
  const bool past = offset_ + along < 0 || offset_ + along > Room();
  Move(offset_ + along * (past ? kPullResistance : 1));
  return true;
}

void ScrollPart::Release(const Finger&, bool) { Cancel(); }
void ScrollPart::Cancel() {
  if (!std::exchange(dragged_, false)) return;
  if (!inertia) speed = 0;
  drag_ended();
  if (offset_ > Room() + kPull) pulled();
}

void ScrollPart::Frame() {
  const auto time = static_cast<float>(UnscaledFrameTime());
  if (time <= 0) return;
  if (dragged_) {
    speed = Mix(speed, (offset_ - std::exchange(seen_, offset_)) / time, std::min(1.f, time * 20));
    return;
  }
  const float edge = std::clamp(offset_, 0.f, Room()), past = offset_ - edge;
  if (speed == 0 && past == 0) return;
  speed *= std::pow(kSlowDown, time) * std::exp(past == 0 ? 0 : -2 * kReturnRate * time);
  if (std::abs(speed) < 8) speed = 0;
  const float left = std::abs(past) < 0.5f ? 0 : past * std::exp(-kReturnRate * time);
  Move(edge + left + speed * time);
}

Scroll::Scroll(Object object) : Widget(object) {
  if (!object) return;
  if (!object.node()->graphic) object.Add<ImagePart>()->color.a = 0;  // something to touch
  object.SetClips(true);
}

float Scroll::Position() const {
  if (!part()) return 0;
  const float share = part()->Room() > 0 ? part()->Offset() / part()->Room() : 0;
  return part()->horizontal ? share : 1 - share;
}
void Scroll::SetPosition(float position) const {
  With([&](ScrollPart& p) {
    LayOut(p.Content());
    p.SetOffset(p.Room() * (p.horizontal ? position : 1 - position));
  });
}
void Scroll::OnScroll(std::function<void(float)> action) const {
  With([&](ScrollPart& p) { p.scrolled.Subscribe(&p, std::move(action)); });
}
void Scroll::OnPull(std::function<void()> action) const {
  With([&](ScrollPart& p) { p.pulled.Subscribe(&p, std::move(action)); });
}

void TurnWheel(Vec2 screen_point, Vec2 notches) {
  for (Object at = Pick(screen_point); at; at = at.Parent()) {
    auto* view = at.Get<ScrollPart>();
    if (!view) continue;
    const float before = view->Offset();
    view->SetOffset(before + kNotch * (view->horizontal ? notches.x : notches.y));
    if (view->Offset() != before) return;
  }
}

}  // namespace platform
