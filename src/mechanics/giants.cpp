#include "mechanics/giants.h"

#include <set>

#include "foundation/sounds.h"
#include "mechanics/phases.h"
#include "net/app_config_manager.h"
#include "platform/run/follower.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr ConfigKey<int> kLongCombo{"combo_fixed_value", 100};
constexpr float kSteps[] = {1.15f, 1.3f, 1.45f}, kOvershoot = 1.05f, kGhost = 0.7f;
constexpr double kRise = 0.12, kShrink = 0.25;  // s
constexpr double kAfterBlow = 1300;             // ms
constexpr int kAsks = 11;                       // the season in which a long combo isn't enough
constexpr float kPale = 0.6f;

struct Sizes : std::map<const Fighter*, Size> {
  std::set<const Fighter*> asked;
};

class Giants : public Mechanic {
 public:
  explicit Giants(BattleRoom& room) : match_(*room.match), sizes_(std::make_shared<Sizes>()) {
    match_.loaded.Of<Sizes>() = sizes_;
    const double beat = 60 / std::max<double>(match_.assets->chart.Bpm, 1);
    for (Fighter& fighter : match_.fighters) singers_.push_back(std::make_unique<Singer>(fighter, beat));
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (hit.kind != Hit::Judged) return;
    Singer& singer = Of(by);
    if (singer.owes > 0 && IsValidScore(hit.result)) --singer.owes;
    Settle(singer);
  }
  // Who loses a phase is a small ghost until he has sung his way back. In teams only the strike remembers it.
  void PhaseWon(int, PlayType side) override {
    if (side == PlayType::None || match_.fighters.size() > 2) return;
    for (const auto& singer : singers_)
      if (singer->of.side != side) {
        singer->owes = kLongCombo();
        Settle(*singer);
      }
  }

 private:
  struct Singer : Owner {
    Singer(Fighter& of, double beat) : of(of), beat(beat) {}
    ~Singer() override { EndTasks(); }
    Task<> Become(Size wish);
    Task<> GrowTo(float scale, double seconds);

    Fighter& of;
    const double beat;  // s
    int owes = 0;       // hits, until he is himself again
    Follower<Size> size{Size::Normal, [this](Size wish) { return Become(wish); }};
    float scale = 1;
    Scope form;
  };
  Singer& Of(const Fighter& fighter) { return *singers_[size_t(&fighter - match_.fighters.data())]; }
  void Settle(Singer& singer) {
    const bool long_enough = singer.of.tally.combo >= kLongCombo();
    if (!long_enough) sizes_->asked.erase(&singer.of);
    const Size alive = long_enough && (!asks_ || sizes_->asked.contains(&singer.of)) ? Size::Giant : Size::Normal;
    const Size now = singer.owes > 0 ? Size::Ghost : alive;
    (*sizes_)[&singer.of] = now;
    if (singer.of.actor) singer.size.Want(now);
  }

  Match& match_;
  const bool asks_ = match_.season->SeasonID == kAsks;
  const std::shared_ptr<Sizes> sizes_;
  std::vector<std::unique_ptr<Singer>> singers_;
};

Task<> Giants::Singer::GrowTo(float to, double seconds) {
  co_await TweenTo(
      of.actor.Get(), [this] { return scale; },
      [this](float now) {
        scale = now;
        if (of.actor) of.actor->Grow(now);
      },
      to, seconds, Ease::OutCubic);
}

// On three beats, each time a little too much; back at once.
Task<> Giants::Singer::Become(Size wish) {
  if (wish == Size::Ghost) co_await Delay(kAfterBlow);
  const bool own_form = of.actor->Look().forms.contains(Form::Giant);
  if (wish != Size::Giant) {
    form.Close();
    if (size.Shown() == Size::Giant) SEPlayer::Instance().PlayOneShot("SE_Shrink");
    FadeTo(of.actor->object, wish == Size::Ghost ? kPale : 1, kShrink);
    co_return co_await GrowTo(wish == Size::Ghost ? kGhost : 1, kShrink);
  }
  SEPlayer::Instance().PlayOneShot(own_form ? "SE_Enlarge_SP" : "SE_Enlarge_ORD");
  FadeTo(of.actor->object, 1, kShrink);
  if (own_form) form = of.actor->Take(Form::Giant);
  for (const float step : kSteps) {
    co_await GrowTo(step * kOvershoot, kRise);
    co_await GrowTo(step, std::max(beat - kRise, 0.1));
  }
}

const MechanicKind kGiants{"giants",
                           [](const Match& match) {
                             const bool duel = match.live && match.fighters.size() == 2;
                             const bool old = match.season && match.season->SeasonID == kAsks;
                             return old || (PhaseThemeOf(match).match == PhaseTheme::Giants && !duel);
                           },
                           [](BattleRoom& room) { return std::make_unique<Giants>(room); }};

}  // namespace

Size SizeOf(Match& match, const Fighter& fighter) {
  const auto sizes = match.loaded.Of<Sizes>();
  const auto found = sizes ? sizes->find(&fighter) : Sizes::iterator();
  return sizes && found != sizes->end() ? found->second : Size::Normal;
}

void Enlarge(Match& match, const Fighter& fighter) {
  if (const auto sizes = match.loaded.Of<Sizes>()) sizes->asked.insert(&fighter);
}

}  // namespace game
