#include "mechanics/giants.h"

#include <set>

#include "foundation/sounds.h"
#include "mechanics/gods.h"
#include "mechanics/phases.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "platform/run/follower.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr ConfigKey<int> kLongCombo{"combo_fixed_value", 100, 100, 1};
constexpr float kSteps[] = {0.35f, 0.7f, 1}, kOvershoot = 0.05f;  // of the way up
constexpr float kMost = 1.6f, kMostOfTeam = 1.3f, kSmall = 0.66f, kGhost = 0.6f, kGone = 0.05f;
constexpr double kRise = 0.12, kShrink = 0.25, kVanish = 0.3;  // s
constexpr double kAfterBlow = 1300, kAway = 350;               // ms
constexpr int kAsks = 11, kOld[] = {5, 9, kAsks};              // seasons; in the last one a long combo isn't enough
constexpr float kPale = 0.6f;

struct Sizes : std::map<const Fighter*, Size> {
  std::set<const Fighter*> asked;
};

// One singer, who takes his time to change.
class Stature : public Owner {
 public:
  Stature(Ref<Actor> actor, double beat, float most) : actor_(actor), beat_(beat), most_(most) {}
  ~Stature() override { EndTasks(); }
  Follower<Size> size{Size::Normal, [this](Size wish) { return Become(wish); }};

 private:
  Task<> Become(Size wish);
  Task<> Rise();
  Task<> GrowTo(float scale, double seconds);

  const Ref<Actor> actor_;
  const double beat_;  // s
  const float most_;   // of a giant: his mates stay in sight
  float scale_ = 1;
  Scope form_, town_, bare_;  // of a giant: his own look, what he towers over, and that he wears nothing
};

Task<> Stature::GrowTo(float to, double seconds) {
  co_await TweenTo(
      actor_.Get(), [this] { return scale_; },
      [this](float now) {
        scale_ = now;
        if (actor_) actor_->Grow(now);
      },
      to, seconds, Ease::OutCubic);
  if (!actor_) co_await Until([] { return false; });  // the stage goes, and this with it
}

Task<> Stature::Become(Size wish) {
  if (wish == Size::Ghost) co_await Delay(kAfterBlow);
  FadeTo(actor_->object, wish == Size::Ghost ? kPale : 1, kShrink);
  if (wish == Size::Giant) co_return co_await Rise();
  if (size.Shown() == Size::Giant) SEPlayer::Instance().PlayOneShot("SE_Shrink");
  town_.Close();
  co_await GrowTo(wish == Size::Ghost ? kGhost : wish == Size::Small ? kSmall : 1, kShrink);
  form_.Close();
  bare_.Close();
}

// On three beats, each time a little too much. Who has a look of his own for it vanishes, and is there at once.
Task<> Stature::Rise() {
  SEPlayer& sounds = SEPlayer::Instance();
  actor_->Recover();
  bare_ = actor_->body->TakeOffDecors();
  const bool own_look = actor_->Look().forms.contains(Form::Giant);
  if (own_look) {
    sounds.PlayOneShot("SE_Enlarge_SP_0");
    co_await GrowTo(kGone, kVanish);
    co_await Delay(kAway);
  }
  form_ = actor_->Take(Form::Giant);  // also of who takes his turn
  const float all = std::min(actor_->Largest(), most_), before = own_look ? 0 : scale_;
  const Object town = Object::Make("town");
  MakeLayout("GiantsTown", town);
  town.SetPosition(actor_->Feet());
  town.SetScale({actor_->Feet().x < 0 ? -kOnStage : kOnStage, kOnStage});
  town.SetSorting(actor_->object.Order() + 1);
  town_ = Scope([town] { town.Destroy(); });
  for (const float step : kSteps) {
    if (own_look && step < 1) continue;
    sounds.PlayOneShot(own_look ? "SE_Enlarge_SP" : "SE_Enlarge_ORD");
    const float to = Mix(before, all, step);
    co_await GrowTo(to + kOvershoot, kRise);
    co_await GrowTo(to, std::max(beat_ - kRise, 0.1));
  }
}

class Giants : public Mechanic {
 public:
  explicit Giants(BattleRoom& room) : match_(*room.match), sizes_(std::make_shared<Sizes>()) {
    match_.loaded.Of<Sizes>() = sizes_;
    const double beat = 60 / std::max<double>(match_.assets->chart.Bpm, 1);
    for (Fighter& fighter : match_.fighters)
      singers_[&fighter].stature = std::make_unique<Stature>(fighter.actor, beat, two_ ? kMost : kMostOfTeam);
  }

  // By what is counted, not by what is seen: late hits make the same giants at both screens.
  void Frame(double) override {
    for (auto& [fighter, singer] : singers_) {
      if (singer.back_at && HitsOf(*fighter) >= *singer.back_at) {
        singer.back_at.reset();
        if (fighter->actor) fighter->actor->Recover();
      }
      Settle(*fighter);
    }
  }
  // Who loses a phase is a small ghost until he has sung his way back. In teams only the strike remembers it.
  void PhaseWon(int, PlayType side) override {
    if (side == PlayType::None || !two_) return;
    for (auto& [fighter, singer] : singers_)
      if (fighter->side != side) {
        singer.back_at = HitsOf(*fighter) + kLongCombo();
        Settle(*fighter);
      }
  }
  Task<> Ended(Json) override {  // what follows meets all as they are
    for (const auto& [fighter, singer] : singers_)
      if (fighter->actor) singer.stature->size.Want(Size::Normal);
    return {};
  }

 private:
  struct Singer {
    std::unique_ptr<Stature> stature;
    std::optional<int> back_at;  // hits, with which a ghost is himself again
  };
  static int HitsOf(const Fighter& fighter) {
    int hits = 0;
    for (const auto result : {InnerHitResult::Good, InnerHitResult::Great, InnerHitResult::Perfect})
      hits += fighter.tally.Count(result);
    return hits;
  }
  void Settle(const Fighter& of) {
    const bool long_enough = of.tally.combo >= kLongCombo() && !IsGod(of);
    if (!long_enough) sizes_->asked.erase(&of);
    const Size alive = long_enough && (!asks_ || sizes_->asked.contains(&of)) ? Size::Giant : Size::Normal;
    const Size now = singers_[&of].back_at ? Size::Ghost : alive;
    if (std::exchange((*sizes_)[&of], now) == now) return;
    const bool giants = std::ranges::any_of(*sizes_, [](const auto& one) { return one.second == Size::Giant; });
    for (const auto& [fighter, singer] : singers_) {
      const Size size = SizeOf(match_, *fighter);
      if (fighter->actor) singer.stature->size.Want(two_ && giants && size == Size::Normal ? Size::Small : size);
    }
  }

  Match& match_;
  const bool asks_ = match_.season->SeasonID == kAsks, two_ = match_.fighters.size() == 2;
  const std::shared_ptr<Sizes> sizes_;
  std::map<const Fighter*, Singer> singers_;
};

const MechanicKind kGiants{"giants",
                           [](const Match& match) {
                             const bool counts = AppState::App != AppLocation::VSPrivateRoom;  // else it's for fun
                             const bool old = std::ranges::count(kOld, SeasonIn(match)) > 0;
                             return counts && (old || PhaseThemeOf(match).match == PhaseTheme::Giants);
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
