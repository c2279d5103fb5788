// What a phase's end looks like, by the season's theme: a coin decides who has won it, then the others get what they
// deserve.

#include "foundation/sounds.h"
#include "mechanics/giants.h"
#include "mechanics/npc.h"
#include "mechanics/phases.h"
#include "mechanics/season_bundles.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"

namespace game {
namespace {

constexpr ConfigKey<float> kShielded{"buff_duration", 20};     // s
constexpr double kKnown = 500;                                 // ms before a coin is gone one knows enough
constexpr double kShut = 1200, kOpen = 1550, kGodsOpen = 500;  // ms, of a box
constexpr Vec2 kBox{0, 1.9f};
constexpr int kInFront = 20;  // a coin, of all who stand on the stage

TemplatePtr CommonCoin() {
  static const TemplatePtr coin =
      Template::Take(*Bundle::Read(PackDirectory(PackageDirectory() + "/assets/bundles/phases/common")), "verdict");
  return coin;
}

// In a season of giants a bundle may have a strike for each pair of sizes.
StageEffectPtr StrikeBySize(const Bundle& bundle, bool large_winner, bool large_loser) {
  constexpr const char* kNames[2][2] = {{"smallEvenConfig", "smallSquishConfig"}, {"squishConfig", "evenConfig"}};
  const auto names = bundle.Take("huge_kill_configs.json");
  return names ? StageEffect::Take(bundle, Json::Parse(*names)[kNames[large_winner][large_loser]].String()) : nullptr;
}

class PhaseEnd : public Mechanic {
 public:
  explicit PhaseEnd(BattleRoom& room) : match_(*room.match), theme_(PhaseThemeOf(match_)) {}

  void PhaseBegan(int phase) override {
    Clear();
    phase_ = phase;
    look_ = PhaseLook::Of(match_, phase);
  }
  void Frame(double now) override {
    if (phase_ >= 0 && !coin_ && now > match_.phases[size_t(phase_)].end) Toss();
  }
  void PhaseWon(int phase, PlayType side) override {
    phase_ = -1;
    effect_ = End(phase, side);
  }
  void Returned() override {
    Clear();
    phase_ = -1;
  }

 private:
  void Clear() {  // what still runs gives way
    effect_.Cancel();
    coin_.Destroy();
    shields_.clear();
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor) fighter.actor->Recover();
  }

  void Toss() {
    if (theme_.reveal == Reveal::None || theme_.reveal == Reveal::Box) return;
    const bool needed = theme_.reveal != Reveal::Named;
    const TemplatePtr coin = look_.verdict || !needed ? look_.verdict : CommonCoin();
    if (!coin) return;
    coin_ = MakeSounding(*coin);
    coin_.SetSorting(kInFront);
  }
  // It falls for the winners; the states have the names of the sides that lose.
  Task<> Land(PlayType winner) {
    const Object coin = coin_;
    if (!coin) co_return;
    Animator(MovingPart(coin)).Trigger(winner == PlayType::None ? "UP" : winner == PlayType::Bf ? "LEFT" : "RIGHT");
    const Scope gone([coin] { coin.Destroy(); });
    co_await Delay(look_.verdict_time);
  }

  Task<> OpenBox(int display) {
    enum { LightBox = 6, Squeeze = 10, Keepsake = 100 };  // gods' boxes: what is in them shows sooner
    const bool gods = (display >= LightBox && display <= Squeeze) || display == Keepsake;
    coin_ = Object::Make("prize");
    const Object box = MakeLayout("PrizeBox", coin_);
    coin_.SetScale(kOnStage);
    coin_.SetPosition(kBox);
    coin_.SetSorting(kInFront);
    co_await Delay(kShut);
    SEPlayer::Instance().PlayOneShot("SE_Reward");
    Animator(box).Trigger("Open");
    ScaleTo(coin_, 0, 0.2).After(kOpen / 1000 - 0.2);
    co_await Delay(gods ? kGodsOpen : kOpen);
  }

  Task<> End(int phase, PlayType winner) {
    const Task<> landing = Land(winner);
    const Phase& about = match_.phases[size_t(phase)];
    if (theme_.effect == PhaseEffect::Blow && coin_) co_await Delay(std::max(look_.verdict_time - kKnown, 0.));
    const Json& outcome = OutcomeOf(about, FactionOf(match_, winner));
    if (theme_.reveal == Reveal::Box && winner != PlayType::None) co_await OpenBox(int(outcome["display_type"].Int()));
    if (theme_.effect == PhaseEffect::ShieldsAndBlow) RaiseShields();
    if (winner != PlayType::None && theme_.effect == PhaseEffect::Outcome) co_await Follow(winner, outcome);
    if (winner != PlayType::None && theme_.effect >= PhaseEffect::ShieldsAndBlow)
      co_await Blows(winner, EffectIn(outcome));
    co_await landing;
    if (!shields_.empty()) co_await Delay(kShielded() * 1000.);
    shields_.clear();
  }

  // --- what an outcome says ---

  Task<> Follow(PlayType winner, Json outcome) {
    enum Action { GuestStrikes = 1, WinnersStrike = 3 };  // 2: a companion grows
    const int64_t action = outcome["action_type"].Int();
    if (action == GuestStrikes) co_await Visit(Other(winner), outcome);
    if (action != WinnersStrike) co_return;
    std::vector<Task<>> strikes;
    const auto bundle = SeasonBundle(match_, outcome["win_animation"]);
    const auto large = [&](const Fighter* of) { return SizeOf(match_, *of) == Size::Giant; };
    for (const auto& [by, at] : Opposite(match_, winner)) {
      StageEffectPtr strike = bundle ? StrikeBySize(*bundle, large(by), large(at)) : nullptr;
      if (!strike) strike = EffectIn(outcome);
      strikes.push_back(Strike(by->actor, {at->actor}, strike ? strike : CommonStrike()));
    }
    co_await All(std::move(strikes));
  }
  Task<> Visit(PlayType losers, Json outcome) {
    const NpcLookPtr look = NpcLook::Take(match_, outcome["npcs"][size_t(0)]);
    if (!look) co_return;
    Npc* guest = Object::Make("striker").Add<Npc>();
    const Scope gone([object = guest->object] { object.Destroy(); });
    const Ref<Npc> npc = guest;
    co_await npc->Enter(look, int(outcome["npc_level"].Int(1)) - 1, Npc::kMiddle);
    npc->faces_left.Want(losers == PlayType::Boss);
    std::vector<Scope> shields;
    for (const Fighter& fighter : match_.fighters)
      if (const auto own = OwnEffect(match_, fighter);
          fighter.side == losers && own && own->play == StageEffect::ForDefence)
        shields.push_back(fighter.actor->Shield(own));
    co_await npc->Attack(ActorsOf(match_, losers));
    co_await npc->Leave();
  }

  // --- what everybody brings himself ---

  StageEffectPtr EffectIn(const Json& outcome) const {
    const auto bundle = SeasonBundle(match_, outcome["win_animation"]);
    return bundle ? StageEffect::Take(*bundle, kStrike) : nullptr;
  }
  void RaiseShields() {
    for (const Fighter& fighter : match_.fighters)
      if (const auto own = OwnEffect(match_, fighter); own && own->play == StageEffect::ForDefence)
        shields_.push_back(fighter.actor->Shield(own));
  }
  Task<> Blows(PlayType winner, StageEffectPtr phases) {
    std::vector<Task<>> blows;
    for (const auto& [by, at] : Opposite(match_, winner)) {
      const StageEffectPtr own = OwnEffect(match_, *by);
      if (theme_.effect == PhaseEffect::ShieldsAndBlow && own && own->play == StageEffect::ForDefence) continue;
      const StageEffectPtr other = phases ? phases : CommonStrike();
      blows.push_back(Strike(by->actor, {at->actor}, own ? own : other));
    }
    co_await All(std::move(blows));
  }

  Match& match_;
  const PhaseTheme theme_;
  int phase_ = -1;  // that runs, or isn't settled yet
  PhaseLook look_;
  Object coin_;
  std::vector<Scope> shields_;
  Task<> effect_;
};
const MechanicKind kPhaseEnd{"phase end", [](const Match& match) { return !match.phases.empty(); },
                             [](BattleRoom& room) { return std::make_unique<PhaseEnd>(room); }};

}  // namespace
}  // namespace game
