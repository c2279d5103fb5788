#include "platform/tree/tween.h"

#include <algorithm>
#include <list>

namespace platform {

float Ease::Linear(float t) { return t; }
float Ease::InQuad(float t) { return t * t; }
float Ease::OutQuad(float t) { return t * (2 - t); }
float Ease::InOutQuad(float t) { return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t); }
float Ease::OutCubic(float t) { return 1 - (1 - t) * (1 - t) * (1 - t); }
float Ease::InOutCubic(float t) { return t < 0.5f ? 4 * t * t * t : 1 - 4 * (1 - t) * (1 - t) * (1 - t); }
float Ease::OutSine(float t) { return std::sin(t * std::numbers::pi_v<float> / 2); }
float Ease::InOutSine(float t) { return 0.5f - std::cos(t * std::numbers::pi_v<float>) / 2; }
float Ease::InCirc(float t) { return 1 - std::sqrt(1 - t * t); }
float Ease::OutCirc(float t) { return std::sqrt(t * (2 - t)); }

class TweenState : public Owner {
 public:
  struct Step {
    LifeId target;  // nobody for actions
    double at, seconds;
    Ease::Curve ease;  // none: an action
    std::function<void(float)> apply;
    bool over = false;
    bool Gone() const { return target != LifeId{} && !target.Get(); }
  };
  std::list<Step> steps;
  std::vector<LifeId> links;
  std::function<void()> at_end;
  std::optional<Completion<>> awaited;
  double time = 0, length = 0, last_at = 0;
  int64_t since = FrameCount();
  int rounds = 1;
  bool unscaled = false, paused = false;

  void AddAction(double at, std::function<void()> action) {
    steps.push_back({{}, at, 0, nullptr, [action = std::move(action)](float) { action(); }});
  }

  void TakeOver(Tween other_handle, TweenState* other, double at) {
    if (!other || other == this) return;
    for (Step& step : other->steps) step.at += at;
    steps.splice(steps.end(), other->steps);
    if (other->at_end) AddAction(at + other->length, std::move(other->at_end));
    links.insert(links.end(), other->links.begin(), other->links.end());
    last_at = at;
    length = std::max(length, at + other->length);
    other_handle.Kill();
  }

  void End() {
    if (!Alive()) return;
    const auto waiting = awaited;
    Bury(std::unique_ptr<Owner>(this));  // a running step can still finish
    if (waiting) Completion(*waiting).Set();
  }

  bool Orphaned() const {
    for (const LifeId& link : links)
      if (!link.Get()) return true;
    bool targets = false;
    for (const Step& step : steps) {
      if (step.target == LifeId{}) continue;
      if (step.target.Get()) return false;
      targets = true;
    }
    return targets;
  }

  void Frame() {
    if (Orphaned()) return End();
    if (paused || since == FrameCount()) return;
    time += unscaled ? UnscaledFrameTime() : FrameTime();
    if (!ApplySteps() || time < length - kAlmost) return;
    if (rounds > 0 && --rounds == 0) {
      if (at_end) Guarded(at_end);
      return End();
    }
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
      if (step->ease && !step->Gone()) step->apply(0);
      step->over = false;
    }
    time = time - length > kAlmost && length > 0 ? std::fmod(time - length, length) : 0;
    if (time > 0) ApplySteps();
  }

 private:
  static constexpr double kAlmost = 1e-9;

  bool ApplySteps() {  // false when a step has ended it all
    for (Step& step : steps) {
      if (step.over || step.at > time + kAlmost || step.Gone()) continue;
      step.over = time >= step.at + step.seconds - kAlmost;
      const float share = step.over ? 1 : step.ease(static_cast<float>((time - step.at) / step.seconds));
      Guarded([&] { step.apply(share); });
      if (!Alive()) return false;
    }
    return true;
  }
};

namespace {
std::vector<Ref<TweenState>> running;
}  // namespace

void RunTweens() {
  std::erase_if(running, [](const auto& tween) { return !tween; });
  const size_t count = running.size();
  for (size_t i = 0; i < count; ++i)
    if (TweenState* tween = running[i].Get()) tween->Frame();
}

void KillAllTweens() {
  for (const auto& tween : std::exchange(running, {})) Tween(tween.Get()).Kill();
}

void KillTweens(Owner* target) {
  if (!target) return;
  for (const auto& tween : std::vector(running))
    if (tween && std::any_of(tween->steps.begin(), tween->steps.end(),
                             [&](const auto& step) { return step.target == target->Life(); }))
      tween->End();
}
void KillTweens(Object target) { KillTweens(target.node()); }

Tween Sequence() {
  auto* state = new TweenState;
  running.push_back(state);
  return state;
}

Tween StartTween(Owner* target, double seconds, Ease::Curve ease, std::function<void(float)> apply) {
  constexpr LifeId kGone{0, 1};  // an absent target keeps its time among other steps
  auto* state = new TweenState;
  state->steps.push_back({target ? target->Life() : kGone, 0, seconds, ease, std::move(apply)});
  state->length = seconds;
  running.push_back(state);
  return state;
}

Tween::Tween(TweenState* state) : state_(state) {}

Tween Tween::Next(Tween step) const {
  if (state_) state_->TakeOver(step, step.state_.Get(), state_->length);
  return *this;
}
Tween Tween::With(Tween step) const {
  if (state_) state_->TakeOver(step, step.state_.Get(), state_->last_at);
  return *this;
}
Tween Tween::Hold(double seconds) const {
  if (state_) state_->last_at = std::exchange(state_->length, state_->length + seconds);
  return *this;
}
Tween Tween::Call(std::function<void()> action) const {
  if (state_) state_->AddAction(state_->last_at = state_->length, std::move(action));
  return *this;
}
Tween Tween::After(double seconds) const {
  if (!state_) return *this;
  for (auto& step : state_->steps) step.at += seconds;
  state_->last_at += seconds;
  state_->length += seconds;
  return *this;
}
Tween Tween::Repeat(int times) const {
  if (state_) state_->rounds = times;
  return *this;
}
Tween Tween::Unscaled() const {
  if (state_) state_->unscaled = true;
  return *this;
}
Tween Tween::Link(Owner* owner) const {
  if (state_) state_->links.push_back(owner ? owner->Life() : LifeId{});
  return *this;
}
Tween Tween::OnEnd(std::function<void()> action) const {
  if (state_) state_->at_end = std::move(action);
  return *this;
}
void Tween::Play() const {
  if (state_) state_->paused = false;
}
void Tween::Pause() const {
  if (state_) state_->paused = true;
}
void Tween::Kill() const {
  if (state_) state_->End();
}
bool Tween::Playing() const { return state_ && !state_->paused; }

Completion<>::Awaiter Tween::operator co_await() const {
  Completion<> end;
  if (!state_) end.Set();
  else if (state_->awaited) end = *state_->awaited;
  else state_->awaited = end;
  return end.operator co_await();
}

// --- what moves ---

Tween MoveTo(Object o, Vec2 position, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Position(); }, [=](Vec2 p) { o.SetPosition(p); }, position, seconds, ease);
}
Tween MoveXTo(Object o, float x, double seconds, Ease::Curve ease) {
  return TweenTo(
      o.node(), [=] { return o.Position().x; }, [=](float to) { o.SetPosition({to, o.Position().y}); }, x, seconds,
      ease);
}
Tween MoveYTo(Object o, float y, double seconds, Ease::Curve ease) {
  return TweenTo(
      o.node(), [=] { return o.Position().y; }, [=](float to) { o.SetPosition({o.Position().x, to}); }, y, seconds,
      ease);
}
Tween MoveWorldTo(Object o, Vec2 position, double seconds, Ease::Curve ease) {
  return TweenTo(
      o.node(), [=] { return o.WorldPosition(); }, [=](Vec2 p) { o.SetWorldPosition(p); }, position, seconds, ease);
}
Tween RotateTo(Object o, float degrees, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Angle(); }, [=](float angle) { o.SetAngle(angle); }, degrees, seconds, ease);
}
Tween ScaleTo(Object o, Vec2 scale, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Scale(); }, [=](Vec2 s) { o.SetScale(s); }, scale, seconds, ease);
}
Tween ScaleTo(Object o, float scale, double seconds, Ease::Curve ease) {
  return ScaleTo(o, Vec2{scale, scale}, seconds, ease);
}
Tween SizeTo(Object o, Vec2 size, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Size(); }, [=](Vec2 s) { o.SetSize(s); }, size, seconds, ease);
}
Tween FadeTo(Object o, float alpha, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Alpha(); }, [=](float a) { o.SetAlpha(a); }, alpha, seconds, ease);
}
Tween TintTo(Object o, Tone tone, double seconds, Ease::Curve ease) {
  return TweenTo(o.node(), [=] { return o.Tint(); }, [=](Tone t) { o.SetTint(t.by, t.add); }, tone, seconds, ease);
}
Tween AlphaTo(Object o, float alpha, double seconds, Ease::Curve ease) {
  return TweenTo(
      o.node(), [=] { return o.GraphicColor().a; }, [=](float a) { o.SetGraphicColor(o.GraphicColor().WithAlpha(a)); },
      alpha, seconds, ease);
}
Tween FillTo(Image image, float amount, double seconds, Ease::Curve ease) {
  return TweenTo(
      image.node(), [=] { return image.Amount(); }, [=](float a) { image.SetAmount(a); }, amount, seconds, ease);
}
Tween ZoomTo(Camera* camera, float size, double seconds, Ease::Curve ease) {
  const Ref<Camera> seen = camera;
  return TweenTo(
      camera ? camera->object.node() : nullptr, [=] { return seen ? seen->size : 5; },
      [=](float s) {
        if (seen) seen->size = s;
      },
      size, seconds, ease);
}

}  // namespace platform
