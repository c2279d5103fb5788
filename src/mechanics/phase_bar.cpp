// Who is ahead in the running phase, and how much of it is left; above that a light for each phase of the song. A season's
// bundle may bring a bar of its own: a layout with the same names.

#include "foundation/i18n.h"
#include "mechanics/phases.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr double kHitPause = 0.1;  // s between two movements of the lamp by hits of one side
constexpr double kWord = 1.2;      // s
constexpr double kFollows = 0.12;  // s in which the lamp goes most of its way
constexpr float kAhead = 1.3f;     // so much larger the light of who leads
constexpr float kTilt = 9;         // degrees

class PhaseLights : public View {
 public:
  void Begin(size_t phases) const {
    for (size_t i = 0; i < phases; ++i) Light(i).SetActive(true);
  }
  void Set(int phase, Color color, float scale) const {
    const Image light = Light(size_t(phase));
    light.SetColor(color);
    light.SetScale(3);
    ScaleTo(light, scale, 0.35);
  }

 private:
  Image Light(size_t i) const { return Image(object.FindBelow("light" + std::to_string(i))); }
};

class PhaseBar : public View {
 public:
  enum class Kind { Tug = 1, Apart };  // both sides pull at one lamp, or each fills its own half

  void Begin(Kind kind, const std::string& text) {
    tug.SetActive(kind == Kind::Tug);
    apart.SetActive(kind != Kind::Tug);
    front.SetActive(kind == Kind::Tug);
    bar.SetActive(true);
    bar.SetScale({0.4f, 1});
    ScaleTo(bar, 1, 0.2, Ease::OutCubic);
    flash.SetAlpha(1);
    FadeTo(flash, 0, 0.12);
    Say(text, StyleColor("ink"));
  }
  // Points of the left and the right side, and the most that they can make; share: of the time that has passed.
  void Show(Vec2 points, Vec2 most, float share) {
    time.SetAmount(std::clamp(share, 0.f, 1.f));
    const float all = most.x + most.y;
    const float wanted = all > 0 ? std::clamp(0.5f + (points.x - points.y) / all, 0.f, 1.f) : 0.5f;
    at_ += (wanted - at_) * float(std::min(1.0, FrameTime() / kFollows));
    lean.SetAmount(at_);
    front.SetAnchors({at_, 0.5f}, {at_, 0.5f});
    left_light.SetScale(points.x > points.y ? kAhead : 1);
    right_light.SetScale(points.y > points.x ? kAhead : 1);
    left_share.SetAmount(most.x > 0 ? points.x / most.x / 2 : 0);
    right_share.SetAmount(most.y > 0 ? points.y / most.y / 2 : 0);
  }
  void Rock(PlayType side) {  // by a hit
    double& last = last_hit_[side == PlayType::Boss];
    if (RunningTime() < last + kHitPause) return;
    last = RunningTime();
    front.SetAngle(side == PlayType::Boss ? kTilt : -kTilt);
    RotateTo(front, 0, 0.25);
  }
  void End() const { bar.SetActive(false); }
  void Say(const std::string& text, Color color) const {
    word = text;
    word.SetColor(color);
    KillTweens(word);
    word.SetAlpha(1);
    word.SetScale(1.35f);
    ScaleTo(word, 1, 0.1, Ease::OutCubic);
    FadeTo(word, 0, 0.2).After(kWord - 0.2);
  }

 private:
  Object bar = ui("bar"), tug = ui("tug"), apart = ui("apart"), front = ui("front"), flash = ui("flash"),
         left_light = ui("leftLight"), right_light = ui("rightLight");
  Image lean = ui("lean"), left_share = ui("leftShare"), right_share = ui("rightShare"), time = ui("time");
  Text word = ui("word");
  float at_ = 0.5f;
  double last_hit_[2] = {};
};

class ShowPhases : public Mechanic {
 public:
  explicit ShowPhases(BattleRoom& room)
      : room_(room), match_(*room.match), board_(room.object.FindBelow("board")), lights_(Open<PhaseLights>(board_)) {
    lights_->Begin(match_.phases.size());
  }

  void PhaseBegan(int phase) override {
    phase_ = phase;
    const Phase& about = match_.phases[size_t(phase)];
    most_ = {};
    for (const Fighter& fighter : match_.fighters) {
      const bool shared = &fighter == &match_.Self() || fighter.live;
      const int64_t steps = room_.battle.timeline.Steps(fighter.side, shared, about.start, about.end);
      (fighter.side == PlayType::Boss ? most_.x : most_.y) += float(steps * HitScore(InnerHitResult::Perfect));
    }
    look_.Take(match_, phase);
    Bar().Begin(PhaseBar::Kind(about.about["phase"]["type"].Int()),
                I18N::TextWithArgs("phase_begins", {std::to_string(phase + 1)}));
    lights_->Set(phase, StyleColor("ink"), 1.6f);
  }
  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (phase_ >= 0 && hit.kind == Hit::Judged && IsValidScore(hit.result)) bar_->Rock(by.side);
  }
  void Frame(double now) override {
    if (phase_ < 0) return;
    const Phase& about = match_.phases[size_t(phase_)];
    const auto points = [&](PlayType side) { return float(PhasePoints(match_, phase_, side)); };
    bar_->Show({points(PlayType::Boss), points(PlayType::Bf)}, most_,
               float(now - about.start) / float(about.end - about.start));
  }
  void PhaseWon(int phase, PlayType side) override {
    phase_ = -1;
    Bar().End();
    const Color color = side == PlayType::None ? StyleColor("quiet") : ColorOf(match_, side);
    const char* word = side == match_.Self().side ? TextKey("phase_won") : TextKey("phase_lost");
    bar_->Say(I18N::Text(side == PlayType::None ? TextKey("phase_draw") : word), color);
    lights_->Set(phase, color, 1);
  }
  void Returned() override {
    if (bar_) bar_->object.Destroy();
    if (phase_ >= 0) lights_->Set(std::exchange(phase_, -1), StyleColor("quiet"), 1);
  }
  Task<> Ended(Json) override {
    Returned();
    return {};
  }

 private:
  PhaseBar& Bar() {  // another one each time
    if (bar_) bar_->object.Destroy();
    bar_ = look_.bar ? look_.bar->Make(board_).Add<PhaseBar>() : Open<PhaseBar>(board_);
    return *bar_;
  }

  BattleRoom& room_;
  Match& match_;
  const Object board_;
  PhaseLights* const lights_;
  PhaseLook look_;
  Ref<PhaseBar> bar_;
  int phase_ = -1;
  Vec2 most_;  // points that the left and the right side can make in it
};
const MechanicKind kShowPhases{"phase bar", [](const Match& match) { return !match.phases.empty(); },
                               [](BattleRoom& room) { return std::make_unique<ShowPhases>(room); }};

}  // namespace
}  // namespace game
