#pragma once
// Animators: an object with its children, moved by a table of states. The table is a short text:
//
//   Idle loop                              // the first state is the one it begins with
//     body scale 0:1 0.6:1,1.04 1.2:1      // child, property, time:value; smooth between them
//     head angle 0:-3 0.6:3 1.2:-3
//   leftSuccess then Idle                  // a trigger leads to the state of its name
//     . x 0:0 0.08:-12 0.3:0               // "." is the object itself
//     flash active 0:yes 0.1:no
//     event 0.08:Hit                       // told to who listens
//   entry_left 2.5 when ShowEffect         // seconds, when the last time does not say it
//   Up when Value=2                        // of an integer; "when Flying=yes" of a switch
//     arrow y linear 0:0 0.2:100           // instead of smoothly; also "in" (starts slowly) and "out" (ends slowly)
//   PlayWithBpm = yes                      // a parameter that begins with a value
//   use Dance                              // what assets/animators/Dance.txt has beyond the states and tracks above
//
// x, y and angle are added to where the object is placed, scale multiplies its own; alpha, color, amount, sprite and
// active replace what the object shows, which comes back with the next state.

#include <map>
#include <memory>

#include "platform/tree/layout.h"
#include "platform/tree/tween.h"

namespace platform {

class AnimatorController {
 public:
  using Sprites = std::function<SpritePtr(const std::string& name)>;
  static std::shared_ptr<const AnimatorController> Find(const std::string& name);  // assets/animators/NAME.txt or none
  static std::shared_ptr<const AnimatorController> Parse(const std::string& name, std::string_view text,
                                                         const Sprites& sprites = {});  // throws LayoutError
  std::vector<std::string> Parameters() const;

 private:
  friend class AnimatorPart;
  void Use(const std::string& name);
  struct Property;
  struct Value {
    float x = 0, y = 0, z = 0, w = 0;
    SpritePtr sprite;
  };
  struct Key {
    float time;
    AnimatorController::Value value;
  };
  struct Track {
    std::string path;
    const Property* property;
    Ease::Curve ease = Ease::InOutSine;
    std::vector<Key> keys;
  };
  struct Condition {
    std::string parameter;
    std::optional<int> value;
  };  // without a value: a trigger
  struct State {
    std::string name, next;
    float seconds = 0;
    bool loop = false;
    std::vector<Condition> when;
    std::vector<Track> tracks;
    std::vector<std::pair<float, std::string>> events;
  };
  static const Property kProperties[];
  std::vector<State> states_;
  std::map<std::string, int, std::less<>> values_;  // booleans are 0 and 1
};
using AnimatorControllerPtr = std::shared_ptr<const AnimatorController>;

// One that is off stands still and ignores triggers; switched on again, it begins anew.
class AnimatorPart : public Component {
 public:
  float speed = 1;
  Signal<std::string> happened;  // the events of its states

  void SetController(AnimatorControllerPtr controller);  // none: keeps its picture
  const AnimatorControllerPtr& Controller() const { return controller_; }
  void Trigger(std::string_view name);  // enters the state at once; without one, the object gives a short sign
  void SetValue(std::string_view name, int value);
  int GetValue(std::string_view name) const;
  bool Play(std::string_view state);

  // A state begins at once, there are no transitions between two.
  const std::string& State() const { return state_name_; }
  float Time() const { return state_ ? time_ / state_->seconds : 0; }  // 1: played through; grows on in loops too
  bool Loops() const { return state_ && state_->loop; }

  void Advance(double seconds);

 protected:
  void Shown() override;
  void Hidden() override { on_ = false; }

 private:
  struct Moved {
    const AnimatorController::Track* track;
    Object object;
    AnimatorController::Value own, written;
  };
  void Begin();
  void Enter(const AnimatorController::State& state, std::string_view name, float time = 0);
  void FollowValues();
  void Pose();
  void Restore();
  bool Tell(float from, float to);  // false when a listener has changed the state

  AnimatorControllerPtr controller_ = Plain();
  static const AnimatorControllerPtr& Plain();
  std::map<std::string, int, std::less<>> values_;
  const AnimatorController::State* state_ = nullptr;
  std::string state_name_;
  std::vector<Moved> moved_;
  float time_ = 0;
  int64_t entered_at_ = 0;
  int entered_ = 0;
  bool on_ = false;
};

class Animator : public Widget<AnimatorPart> {
 public:
  using Widget::Widget;
  void SetController(AnimatorControllerPtr controller) const {
    With([&](auto& p) { p.SetController(std::move(controller)); });
  }
  AnimatorControllerPtr Controller() const { return part() ? part()->Controller() : nullptr; }
  void Trigger(std::string_view name) const {
    With([&](auto& p) { p.Trigger(name); });
  }
  void SetInt(std::string_view name, int value) const {
    With([&](auto& p) { p.SetValue(name, value); });
  }
  void SetBool(std::string_view name, bool value) const { SetInt(name, value); }
  int GetInt(std::string_view name) const { return part() ? part()->GetValue(name) : 0; }
  bool GetBool(std::string_view name) const { return GetInt(name) != 0; }
  bool Has(std::string_view parameter) const;
  void Play(std::string_view state) const {
    With([&](auto& p) { p.Play(state); });
  }
  std::string State() const { return part() ? part()->State() : ""; }
  float Time() const { return part() ? part()->Time() : 0; }
  bool Loops() const { return part() && part()->Loops(); }
  void SetSpeed(float speed) const {
    With([&](auto& p) { p.speed = speed; });
  }
  void OnEvent(std::string name, std::function<void()> action) const;
};

void RunAnimators();  // called by the frame loop

}  // namespace platform
