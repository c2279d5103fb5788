// In two old seasons somebody has spilled the night: whoever is behind stands in it, and a while later it climbs. Who
// catches up dries. Some singers look otherwise at once.

#include <algorithm>

#include "mechanics/phases.h"
#include "models/season.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kSeasons[] = {7, 9};
constexpr double kHolds = 1500, kDries = 3000;  // ms before it climbs, and until the stain goes
constexpr float kClimbs = 3;                    // s, up to the hair
constexpr double kSpreads = 1, kFades = 0.5;    // s; the second when the song is over
constexpr Color kDark{0.5f, 0.42f, 0.74f};      // who is covered
constexpr int kInFront = 10;                    // of all that he is
constexpr float kWidth = 480, kHeight = 320;    // of a figure, in units of the layout

class Ink : public Owner {  // of one singer
 public:
  explicit Ink(const Fighter& of) : of(of) {
    MakeLayout("SpilledInk", stain_);
    stain_.SetScale(kOnStage);
    stain_.SetAlpha(0);
    const Object climbing = Object::Make("ink", part_.object);
    climbing.SetPosition(Actor::kAlone);
    climbing.SetScale(kOnStage);
    climbing.SetSorting(kInFront);
    mask_ = Object::Make("mask", climbing);
    mask_.SetPivot({0.5f, 0});
    mask_.SetClips(true);
    MakeLayout("ClimbingInk", Object::Make("foot", mask_));
    mask_.Child(0).SetAnchors({0.5f, 0}, {0.5f, 0});
    Show(0);
  }
  ~Ink() override { EndTasks(); }

  void Cover(bool behind) {
    if (std::exchange(behind_, behind) == behind) return;
    change_.Cancel();
    change_ = behind ? Soak() : Dry();
  }
  void Frame(float seconds) {
    stain_.SetPosition(of.actor->Feet());
    stain_.SetSorting(of.actor->object.Order() - 1);
    climbed_ = std::clamp(climbed_ + (climbs_ ? seconds : -seconds) / kClimbs, 0.f, 1.f);
    Show(of.actor->Shows(Form::Corrupt) ? 0 : climbed_);  // the next one of a team may have no look for it
  }
  const Fighter& of;

 private:
  void Show(float climbed) {
    if (std::exchange(shown_, climbed) == climbed) return;
    mask_.SetSize({kWidth, kHeight * climbed});
    part_.object.SetTint(Mix(Color(), kDark, climbed));
  }
  Task<> Soak() {
    FadeTo(stain_, 1, kSpreads);
    const bool own_look = of.actor->Look().forms.contains(Form::Corrupt);
    if (own_look) co_await of.actor->Change([this] { form_ = of.actor->Take(Form::Corrupt); });
    else co_await Delay(kHolds);
    if (own_look) climbed_ = 1;
    else form_ = of.actor->Take(Form::Corrupt);
    climbs_ = true;
  }
  Task<> Dry() {
    climbs_ = false;
    const bool own_look = of.actor->Shows(Form::Corrupt);
    if (own_look) co_await of.actor->Change([this] { form_.Close(); });
    else form_.Close();
    if (own_look) climbed_ = 0;
    else co_await Delay(kDries);
    FadeTo(stain_, 0, kSpreads);
  }

  RoleDecorRolePart& part_ = *of.actor->body->GetRolePart();
  const Object stain_ = Object::Make("stain");
  Object mask_;
  bool behind_ = false, climbs_ = false;
  float climbed_ = 0, shown_ = -1;
  Scope form_;
  Task<> change_;
};

class Corruption : public Mechanic {
 public:
  explicit Corruption(BattleRoom& room) : match_(*room.match) {
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor) ink_.push_back(std::make_unique<Ink>(fighter));
  }
  void Judged(Fighter&, const Hit&, const Note*) override {
    for (const auto& ink : ink_)
      ink->Cover(SideScore(match_, ink->of.side) < SideScore(match_, Opposite(ink->of.side)));
  }
  void Frame(double) override {
    for (const auto& ink : ink_) ink->Frame(float(FrameTime()));
  }
  // From here on no frame of the song moves it, and nobody leaves in black.
  Task<> Ended(Json) override {
    for (const auto& ink : ink_) ink->Cover(false);
    for (double passed = 0; passed < kFades; passed += FrameTime()) {
      co_await NextFrame();
      for (const auto& ink : ink_) ink->Frame(float(FrameTime() / kFades) * kClimbs);
    }
  }

 private:
  Match& match_;
  std::vector<std::unique_ptr<Ink>> ink_;
};
const MechanicKind kCorruption{
    "corruption",
    [](const Match& match) { return match.fighters.size() == 2 && std::ranges::count(kSeasons, SeasonIn(match)); },
    [](BattleRoom& room) { return std::make_unique<Corruption>(room); }};

}  // namespace
}  // namespace game
