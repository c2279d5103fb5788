// Whoever is ahead runs in front: when the lead changes, the singers of both sides change places. While a phase runs only
// its own points count, and everything hurries: the camera, and the places that go by.

#include "mechanics/phases.h"
#include "mechanics/strike.h"
#include "models/season.h"
#include "platform/run/follower.h"
#include "platform/tree/tween.h"
#include "stage/backdrop.h"

namespace game {
namespace {

constexpr int kOldSeason = 8;                  // in which two did so, too
constexpr int kBehind = -1;                    // all singers
constexpr double kChange = 0.5;                // s
constexpr double kDash = 3500;                 // ms of the winners' joy
constexpr float kClose = 0.91f, kHurry = 4;    // of the camera's usual size; of a place's usual pace
constexpr double kSlow = 100, kUnknown = 120;  // beats a minute

class Race : public Mechanic {
 public:
  explicit Race(BattleRoom& room) : room_(room), match_(*room.match) {}

  void PhaseBegan(int phase) override {
    Rest();
    phase_ = phase;
    settled_ = true;
    hurries_ = true;
    Hurry();
  }
  void Frame(double now) override {
    if (phase_ < 0 || !hurries_ || now <= match_.phases[size_t(phase_)].end) return;
    Rest();
    settled_ = false;
  }
  void Judged(Fighter&, const Hit&, const Note*) override {
    if (settled_) Follow();
  }
  void PhaseWon(int, PlayType side) override {
    phase_ = -1;
    settled_ = false;
    if (side == PlayType::None) return;
    boss_leads_.Want(side == PlayType::Boss);
    dash_ = Dash(side);
  }
  void PhaseOver(int) override { settled_ = true; }
  void Returned() override {
    Rest();
    phase_ = -1;
    settled_ = true;
    dash_.Cancel();
  }
  Task<> Ended(Json) override {
    Rest();
    phase_ = -1;
    Follow();
    return {};
  }

 private:
  void Follow() {
    const auto points = [&](PlayType side) {
      return phase_ < 0 ? SideScore(match_, side) : PhasePoints(match_, phase_, side);
    };
    const int boss = points(PlayType::Boss), bf = points(PlayType::Bf);
    if (boss != bf) boss_leads_.Want(boss > bf);
  }
  Task<> ChangePlaces(bool boss_leads) {
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor) fighter.actor->Cross((fighter.side == PlayType::Boss) != boss_leads, kChange);
    co_await Delay(kChange * 1000);
  }
  Task<> Dash(PlayType side) {
    std::vector<Scope> lines;
    for (const Ref<Actor>& actor : ActorsOf(match_, side)) {
      const Object made = Object::Make("dash", actor->body->GetRolePart()->object);
      MakeLayout("SpeedLines", made);
      made.SetScale(kOnStage);
      made.SetPosition(Actor::kAlone);
      made.SetSorting(0);
      actor->body->SetSpeedUpActive(true);
      lines.emplace_back([made, actor] {
        made.Destroy();
        if (actor) actor->body->SetSpeedUpActive(false);
      });
    }
    co_await Delay(kDash);
  }

  void Hurry() {
    const double bpm = match_.assets->chart.Bpm > 0 ? double(match_.assets->chart.Bpm) : kUnknown;
    const double beat = 60 / (bpm < kSlow ? 2 * bpm : bpm);
    if (room_.backdrop) Animator(MovingPart(room_.backdrop->Shown())).SetSpeed(kHurry);
    lines_ = Object::Make("chase");
    MakeLayout("ChaseLines", lines_);
    lines_.SetScale(kOnStage);
    lines_.SetSorting(kBehind);
    Camera* const camera = Camera::Main();
    if (!camera) return;
    pump_ = StartTween(this, 2 * beat, Ease::OutCubic, [camera = Ref(camera), view = view_](float share) {
              if (camera) camera->size = view * Mix(kClose, 1.f, share);
            }).Repeat();
  }
  void Rest() {
    if (!std::exchange(hurries_, false)) return;
    pump_.Kill();
    lines_.Destroy();
    if (Camera* const camera = Camera::Main()) ZoomTo(camera, view_, 0.2);
    if (room_.backdrop) Animator(MovingPart(room_.backdrop->Shown())).SetSpeed(1);
  }

  BattleRoom& room_;
  Match& match_;
  Follower<bool> boss_leads_{false, [this](bool leads) { return ChangePlaces(leads); }};
  int phase_ = -1;  // that runs, or isn't settled yet
  bool hurries_ = false;
  bool settled_ = true;  // else nobody changes places, until what a phase brings has been shown
  const float view_ = Camera::Main() ? Camera::Main()->size : 0;
  Tween pump_;
  Object lines_;
  Task<> dash_;
};
const MechanicKind kRace{"race",
                         [](const Match& match) {
                           const bool old = match.fighters.size() == 2 && SeasonIn(match) == kOldSeason;
                           return old || PhaseThemeOf(match).match == PhaseTheme::Race;
                         },
                         [](BattleRoom& room) { return std::make_unique<Race>(room); }};

}  // namespace
}  // namespace game
