// Who is ahead in the running phase, and how much of it is left; above that a light for each phase of the song, in the
// colour of who has won it. A season's bundle may bring a bar of its own: a layout with the same names.

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/phases.h"
#include "mechanics/season_bundles.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr double kHitPause = 0.1;  // s between two movements of the lamp by hits of one side
constexpr double kWord = 1.2;      // s
constexpr float kAhead = 1.3f;     // so much larger the light of who leads
constexpr float kTilt = 9;         // degrees

const char* ColorOf(PlayType side) {
  if (side == PlayType::None) return "quiet";
  return side == PlayType::Boss ? "lane3" : "lane2";
}

class PhaseBar : public View {
 public:
  enum class Kind { Tug = 1, Apart };  // both pull at one lamp, or each side fills its own half

  void Begin(size_t phases) {
    for (size_t i = 0; i < phases; ++i) Pip(i).SetActive(true);
  }
  void Open(int phase, Kind kind) {
    kind_ = kind;
    tug.SetActive(kind == Kind::Tug);
    apart.SetActive(kind != Kind::Tug);
    lamp.SetActive(kind == Kind::Tug);
    running_ = size_t(phase);
    Pip(running_).SetColor(StyleColor("ink"));
    ScaleTo(Pip(running_), 1.6f, 0.2);
    bar.SetActive(true);
    bar.SetScale({0.4f, 1});
    ScaleTo(bar, 1, 0.2, Ease::OutCubic);
    Flash();
    Say(I18N::TextWithArgs("phase_begins", {std::to_string(phase + 1)}), "ink");
  }
  // Points of each side, and the most that it can make; share: of the time that has passed.
  void Show(Vec2 points, Vec2 most, float share) {
    time.SetAmount(std::clamp(share, 0.f, 1.f));
    const float all = most.x + most.y;
    const float wanted = all > 0 ? std::clamp(0.5f + (points.x - points.y) / all, 0.f, 1.f) : 0.5f;
    at_ += (wanted - at_) * float(std::min(1.0, FrameTime() / 0.12));
    lean.SetAmount(at_);
    lamp.SetAnchors({at_, 0.5f}, {at_, 0.5f});
    left_light.SetScale(points.x > points.y ? kAhead : 1);
    right_light.SetScale(points.y > points.x ? kAhead : 1);
    left_share.SetAmount(most.x > 0 ? points.x / most.x / 2 : 0);
    right_share.SetAmount(most.y > 0 ? points.y / most.y / 2 : 0);
  }
  void Rock(PlayType side) {  // by a hit
    double& last = last_hit_[side == PlayType::Boss];
    if (RunningTime() < last + kHitPause) return;
    last = RunningTime();
    lamp.SetAngle(side == PlayType::Boss ? kTilt : -kTilt);
    RotateTo(lamp, 0, 0.25);
  }
  void Won(PlayType side, bool own) {
    const Image pip = Pip(running_);
    pip.SetColor(StyleColor(ColorOf(side)));
    pip.SetScale(3);
    Close();
    const char* word = own ? TextKey("phase_won") : TextKey("phase_lost");
    Say(I18N::Text(side == PlayType::None ? TextKey("phase_draw") : word), ColorOf(side));
  }
  void Close() {
    bar.SetActive(false);
    ScaleTo(Pip(running_), 1, 0.35);
  }

 private:
  Image Pip(size_t i) const { return Image(object.FindBelow("pip" + std::to_string(i))); }
  void Flash() {
    flash.SetAlpha(1);
    FadeTo(flash, 0, 0.12);
  }
  void Say(const std::string& text, const char* color) {
    word = text;
    word.SetColor(StyleColor(color));
    KillTweens(word);
    word.SetAlpha(1);
    word.SetScale(1.35f);
    ScaleTo(word, 1, 0.1, Ease::OutCubic);
    FadeTo(word, 0, 0.2).After(kWord - 0.2);
  }

  Object bar = ui("bar"), tug = ui("tug"), apart = ui("apart"), lamp = ui("lamp"), flash = ui("flash"),
         left_light = ui("leftLight"), right_light = ui("rightLight");
  Image lean = ui("lean"), left_share = ui("leftShare"), right_share = ui("rightShare"), time = ui("time");
  Text word = ui("word");
  Kind kind_{};
  size_t running_ = 0;
  float at_ = 0.5f;
  double last_hit_[2] = {};
};

class ShowPhases : public Mechanic {
 public:
  explicit ShowPhases(BattleRoom& room) : room_(room), match_(*room.match) {
    const Object board = room.object.FindBelow("board");
    bar_ = Open<PhaseBar>(board);
    bar_->Begin(match_.phases.size());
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
    bar_->Open(phase, PhaseBar::Kind(about.about["phase"]["type"].Int()));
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
  void PhaseWon(int, PlayType side) override {
    phase_ = -1;
    bar_->Won(side, side == match_.Self().side);
  }
  void Returned() override {
    if (std::exchange(phase_, -1) >= 0) bar_->Close();
  }

 private:
  BattleRoom& room_;
  Match& match_;
  Ref<PhaseBar> bar_;
  int phase_ = -1;
  Vec2 most_;  // points that the left and the right side can make in it
};
const MechanicKind kShowPhases{"phase bar", [](const Match& match) { return !match.phases.empty(); },
                               [](BattleRoom& room) { return std::make_unique<ShowPhases>(room); }};

}  // namespace
}  // namespace game
