#pragma once
// Movements from the present value to an end value. They start by themselves and end silently with their target.
//
//   MoveTo(panel, {0, 0}, 0.2, Ease::OutCubic).OnEnd([this] { Ready(); });
//   ScaleTo(star, 1.2, 0.1).Next(ScaleTo(star, 1, 0.1)).Hold(0.5).Repeat();
//   co_await FadeTo(mask, 0, 0.3).With(MoveYTo(title, 80, 0.3));

#include <functional>
#include <optional>

#include "platform/ui/widgets.h"

namespace platform {

struct Ease {
  using Curve = float (*)(float);  // any function that leads from 0 to 1
  static float Linear(float t);
  static float InQuad(float t), OutQuad(float t), InOutQuad(float t);
  static float OutCubic(float t), InOutCubic(float t);
  static float OutSine(float t), InOutSine(float t);
  static float InCirc(float t), OutCirc(float t);
};

class TweenState;

// A handle: free to copy, none once the movement has ended.
class Tween {
 public:
  Tween() = default;
  Tween(TweenState* state);

  // One after another. What is added here no longer runs by itself; each step begins from the value that it finds.
  Tween Next(Tween step) const;
  Tween With(Tween step) const;  // begins together with the last one
  Tween Hold(double seconds) const;
  Tween Call(std::function<void()> action) const;

  Tween After(double seconds) const;   // starts later
  Tween Repeat(int times = -1) const;  // from the first start values; -1: without end
  Tween Unscaled() const;              // runs on while the time scale is 0
  Tween Link(Owner* owner) const;      // ends with this one, too
  Tween Link(Object object) const { return Link(object.node()); }
  Tween OnEnd(std::function<void()> action) const;  // not when it is killed or its target is gone

  void Play() const;
  void Pause() const;
  void Kill() const;  // everything stays where it is
  bool Playing() const;
  Completion<>::Awaiter operator co_await() const;  // a kill ends the wait, too

 private:
  Ref<TweenState> state_;
};

Tween Sequence();  // an empty one, for Next, With, Hold and Call
void KillTweens(Object target);
void KillTweens(Owner* target);

Tween MoveTo(Object object, Vec2 position, double seconds, Ease::Curve = Ease::OutQuad);
Tween MoveXTo(Object object, float x, double seconds, Ease::Curve = Ease::OutQuad);
Tween MoveYTo(Object object, float y, double seconds, Ease::Curve = Ease::OutQuad);
Tween MoveWorldTo(Object object, Vec2 position, double seconds, Ease::Curve = Ease::OutQuad);
Tween RotateTo(Object object, float degrees, double seconds, Ease::Curve = Ease::OutQuad);  // 720: two turns from 0
Tween ScaleTo(Object object, Vec2 scale, double seconds, Ease::Curve = Ease::OutQuad);
Tween ScaleTo(Object object, float scale, double seconds, Ease::Curve = Ease::OutQuad);
Tween SizeTo(Object object, Vec2 size, double seconds, Ease::Curve = Ease::OutQuad);
Tween FadeTo(Object object, float alpha, double seconds, Ease::Curve = Ease::OutQuad);   // with all below it
Tween AlphaTo(Object object, float alpha, double seconds, Ease::Curve = Ease::OutQuad);  // of its colour
Tween TintTo(Object object, Tone tone, double seconds, Ease::Curve = Ease::OutQuad);     // see Object::SetTint
Tween FillTo(Image image, float amount, double seconds, Ease::Curve = Ease::OutQuad);
Tween ZoomTo(Camera* camera, float size, double seconds, Ease::Curve = Ease::OutQuad);

// What the others are made of. `apply` gets the share of the way, 0 to 1.
Tween StartTween(Owner* target, double seconds, Ease::Curve ease, std::function<void(float)> apply);

// Any number, point or colour:  TweenTo(this, [this] { return hp; }, [this](float x) { Show(x); }, 50.f, 0.3);
template <class Get, class Set, class T>
Tween TweenTo(Owner* target, Get get, Set set, T to, double seconds, Ease::Curve ease = Ease::OutQuad) {
  return StartTween(target, seconds, ease, [=, from = std::optional<T>()](float share) mutable {
    if (!from) from = get();
    set(Mix(*from, to, share));
  });
}

void RunTweens();  // called by the frame loop
void KillAllTweens();

}  // namespace platform
