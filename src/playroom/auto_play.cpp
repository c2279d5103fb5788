// The step "auto" of a scripted run: from here on a perfect player has the lanes.

#include <algorithm>

#include "platform/draw/screen.h"
#include "platform/run/steps.h"
#include "playroom/play_field.h"

namespace game {
namespace {
using namespace platform;

constexpr int64_t kTapTime = 60, kGap = 20;  // ms: how long a tap lasts, and the least time between two touches

class AutoPlayer : public Component {
  struct Touch {
    int64_t time;
    int lane;
    bool down;
  };

  void Read(const Timeline& timeline) {
    song_ = &timeline;
    added_ = timeline.added.size();
    touches_.clear();
    std::array<int64_t, kLaneCount> next;
    next.fill(INT64_MAX);
    std::vector<const Note*> notes;
    for (const Note& note : timeline.notes) notes.push_back(&note);
    for (const Note& note : timeline.added) notes.push_back(&note);
    std::ranges::stable_sort(notes, std::greater(), &Note::ts);
    for (const Note* note : notes) {
      if (note->IsCPUCell() || note->action->IsFireNode()) continue;
      const int lane = int(note->lane);
      touches_.push_back({note->ts, lane, true});
      touches_.push_back({std::min(note->end + kTapTime, next[size_t(lane)] - kGap), lane, false});
      next[size_t(lane)] = note->ts;
    }
    std::ranges::stable_sort(touches_, {}, &Touch::time);
    next_ = size_t(std::ranges::upper_bound(touches_, done_, {}, &Touch::time) - touches_.begin());
  }

  Task<> Start() override {
    co_await NextFrame();  // by then the button has its place
    if (FindVisible("startButton")) co_await TapWidget("startButton");
  }

  // Fingers come before the hooks of a frame.
  void Frame() override {
    Post([self = Ref(this)] {
      if (self) self->Play();
    });
  }

  // Left in the middle of a touch: menus wait for the finger that is down.
  void Destroyed() override {
    Post([] {
      for (int lane = 0; lane < kLaneCount; ++lane) Feed({InputEvent::Kind::Up, lane, {}, "", MachineTime()});
    });
  }

  void Play() {
    if (!field_ || !field_->Song()) return;
    if (field_->Song() != song_) done_ = INT64_MIN;  // another round
    if (field_->Song() != song_ || song_->added.size() != added_) Read(*field_->Song());
    const double now = field_->Time(), read = MachineTime();
    for (; next_ < touches_.size() && double(touches_[next_].time) <= now; ++next_) {
      const Touch& touch = touches_[next_];
      done_ = touch.time;
      if (const auto point = LanePoint(touch.lane))
        Feed({touch.down ? InputEvent::Kind::Down : InputEvent::Kind::Up, touch.lane, *point, "",
              read - (now - double(touch.time)) / 1000});  // between two frames, as players do
    }
  }

  const Ref<PlayField> field_ = FindAny<PlayField>();
  const Timeline* song_ = nullptr;
  std::vector<Touch> touches_;
  size_t next_ = 0, added_ = 0;
  int64_t done_ = INT64_MIN;  // ms: of the latest touch
};

const Step kAuto("auto", [](const auto&) {
  const PlayField* field = FindAny<PlayField>();
  if (!field || !field->Song()) throw StepError("nothing is being played");
  Object::Make("auto").Add<AutoPlayer>();
});

}  // namespace
}  // namespace game
