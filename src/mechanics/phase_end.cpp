// What a phase's end looks like, by the season's theme: a coin decides who has won it, then the others get what they
// deserve.

#include "mechanics/auras.h"
#include "mechanics/giants.h"
#include "mechanics/gods.h"
#include "mechanics/npc.h"
#include "mechanics/phases.h"
#include "mechanics/prizes.h"
#include "mechanics/season_bundles.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"

namespace game {
namespace {

constexpr double kKnown = 500;       // ms before a coin is gone one knows enough
constexpr double kOvertakes = 1000;  // ms until who has won runs in front
constexpr Vec2 kPrize{0, 1.9f};
constexpr int kInFront = 20;  // a coin, of all who stand on the stage

TemplatePtr CommonCoin() {
  static const TemplatePtr coin =
      Template::Take(*Bundle::Read(PackDirectory(PackageDirectory() + "/assets/bundles/phases/common")), "verdict");
  return coin;
}

// A bundle may have a strike for each pair of sizes, for a season of giants. Gods have no size.
enum Stature { Small, Large, God };
constexpr const char *kFlattens = "squishConfig",
                     *kBySize[3][3] = {{"smallEvenConfig", "smallSquishConfig", "smallEvenConfig"},
                                       {kFlattens, "evenConfig", "smallEvenConfig"},
                                       {"godToSmallConfig", "godToBigConfig", "godToSmallConfig"}};
StageEffectPtr TakeFromSet(const Bundle& bundle, const char* name) {
  const auto names = bundle.Take("huge_kill_configs.json");
  return names ? StageEffect::Take(bundle, Json::Parse(*names)[name].String()) : nullptr;
}

class PhaseEnd : public Mechanic {
 public:
  explicit PhaseEnd(BattleRoom& room) : battle_(room.battle), theme_(PhaseThemeOf(match_)) {}

  void PhaseBegan(int phase) override {
    Clear();
    phase_ = phase;
    look_.Take(match_, phase);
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
  Task<> Ended(Json) override {  // maybe in the middle of a phase
    if (phase_ >= 0) Returned();
    return {};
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
    if (theme_.reveal < Reveal::Named || theme_.reveal > Reveal::Always) return;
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

  Task<> Draw(Json outcome) {
    coin_ = Object::Make("prize");
    coin_.SetScale(kOnStage);
    coin_.SetPosition(kPrize);
    coin_.SetSorting(kInFront);
    const auto prize = Prize(outcome["display_type"].Int());
    if (theme_.reveal == Reveal::Box) co_await OpenBox(coin_, prize, outcome["keepsake_id"].String());
    else co_await TurnWheel(coin_, prize);
  }

  Task<> End(int phase, PlayType winner) {
    const Task<> landing = Land(winner);
    const Json outcome = OutcomeOf(match_, phase, winner);
    const bool drawn = theme_.reveal > Reveal::Always && winner != PlayType::None;
    if (theme_.effect == PhaseEffect::Blow && coin_) co_await Delay(std::max(look_.verdict_time - kKnown, 0.));
    if (theme_.match == PhaseTheme::Race) co_await Delay(kOvertakes);
    if (drawn) co_await Draw(outcome);
    std::vector<Scope> exalted;  // by what gods had in their box
    if (drawn && OfGods(Prize(outcome["display_type"].Int())))
      for (const Ref<Actor>& singer : ActorsOf(match_, winner)) exalted.push_back(Exalt(singer));
    if (theme_.effect == PhaseEffect::ShieldsAndBlow)
      for (const Fighter& fighter : match_.fighters) {
        const StageEffectPtr own = OwnEffect(match_, fighter);
        Defend(fighter, own ? own : EffectIn(outcome));
      }
    if (winner != PlayType::None) co_await Follow(phase, winner, outcome);
    co_await landing;
    battle_.Tell([&](Mechanic& m) { m.PhaseOver(phase); });
  }

  // --- what an outcome says ---

  Task<> Follow(int phase, PlayType winner, Json outcome) {
    enum Action { GuestStrikes = 1, WinnersStrike = 3 };  // 2: a companion grows
    const int64_t action = outcome["action_type"].Int();
    if (theme_.effect < PhaseEffect::Outcome) co_return;  // the phase's guest sings, if any
    if (theme_.effect == PhaseEffect::Outcome && action == GuestStrikes)
      co_await Visit(VictimsOf(match_, Opposite(winner)), InvitingOutcome(match_.phases[size_t(phase)], outcome));
    if (theme_.effect == PhaseEffect::Outcome && action != WinnersStrike) co_return;
    std::vector<Task<>> strikes;
    for (const auto& [by, at] : PairsOf(match_, winner)) {
      const StageEffectPtr effect =
          theme_.effect == PhaseEffect::Outcome ? StrikeOf(*by, *at, outcome) : BlowOf(*by, outcome);
      const bool shields = theme_.effect != PhaseEffect::Blow;  // there they strike, too
      if (!shields || !Defend(*by, effect)) strikes.push_back(Strike(by->actor, {at->actor}, effect));
    }
    co_await All(std::move(strikes));
  }
  Task<> Visit(std::vector<Ref<Actor>> losers, Json outcome) {
    const NpcLookPtr look = NpcLook::Take(match_, outcome["npcs"][size_t(0)]);
    if (!look) co_return;
    Npc* guest = Object::Make("striker").Add<Npc>();
    const Scope gone([object = guest->object] { object.Destroy(); });
    const Ref<Npc> npc = guest;
    co_await npc->Enter(look, int(outcome["npc_level"].Int(1)) - 1, Npc::kMiddle);
    npc->faces_left.Want(!losers.empty() && losers.front()->Feet().x < 0);
    std::vector<Task<>> shields;
    for (const Fighter& fighter : match_.fighters)
      if (const auto own = OwnEffect(match_, fighter); own && own->play == StageEffect::ForDefence)
        if (std::ranges::find(losers, fighter.actor) != losers.end()) shields.push_back(fighter.actor->Defend(own));
    co_await npc->Attack(losers);
    shields.clear();
    co_await npc->Leave();
  }

  StageEffectPtr EffectIn(const Json& outcome) const {
    const auto bundle = SeasonBundle(match_, outcome["win_animation"]);
    StageEffectPtr effect = bundle ? StageEffect::Take(*bundle, kStrike) : nullptr;
    if (bundle && !effect) effect = TakeFromSet(*bundle, kFlattens);
    return effect ? effect : CommonStrike();
  }
  StageEffectPtr StrikeOf(const Fighter& by, const Fighter& at, const Json& outcome) const {
    if (theme_.match != PhaseTheme::Giants) return EffectIn(outcome);
    const auto stature = [&](const Fighter& of) {
      if (match_.fighters.size() > 2) return Large;  // teams strike as giants do
      if (IsGod(of)) return God;
      return SizeOf(match_, of) == Size::Giant ? Large : Small;
    };
    const char* const name = kBySize[stature(by)][stature(at)];
    if (name == kFlattens) return CommonStrike("coat", "press");  // the same in all seasons
    const auto bundle = SeasonBundle(match_, outcome["win_animation"]);
    const StageEffectPtr strike = bundle ? TakeFromSet(*bundle, name) : nullptr;
    return strike ? strike : EffectIn(outcome);
  }
  // What somebody brings himself comes first. Only a shield that is made for this season takes its place.
  StageEffectPtr BlowOf(const Fighter& fighter, const Json& outcome) const {
    const StageEffectPtr own = OwnEffect(match_, fighter);
    const bool strikes = own && (own->play != StageEffect::ForDefence || own->season > 0);
    return strikes ? own : EffectIn(outcome);
  }
  // True if he can do nothing else with it. Once is enough.
  bool Defend(const Fighter& fighter, const StageEffectPtr& effect) {
    if (!fighter.actor || effect->play != StageEffect::ForDefence) return false;
    if (!shields_.contains(&fighter)) shields_.emplace(&fighter, fighter.actor->Defend(effect));
    return true;
  }

  Battle& battle_;
  Match& match_ = battle_.match;
  const PhaseTheme theme_;
  int phase_ = -1;  // that runs, or isn't settled yet
  PhaseLook look_;
  Object coin_;
  std::map<const Fighter*, Task<>> shields_;
  Task<> effect_;
};
const MechanicKind kPhaseEnd{"phase end", [](const Match& match) { return !match.phases.empty(); },
                             [](BattleRoom& room) { return std::make_unique<PhaseEnd>(room); }};

}  // namespace
}  // namespace game
