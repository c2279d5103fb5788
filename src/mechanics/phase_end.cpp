// What a phase's end looks like, by the season's theme: first who has won it, then what that does to the others.

#include "mechanics/phases.h"
#include "mechanics/season_bundles.h"
#include "mechanics/strike.h"

namespace game {
namespace {

class PhaseEnd : public Mechanic {
 public:
  explicit PhaseEnd(BattleRoom& room) : match_(*room.match) {}

  void PhaseBegan(int) override { Clear(); }
  void PhaseWon(int phase, PlayType side) override { effect_ = Show(phase, side); }
  void Returned() override { Clear(); }

 private:
  void Clear() {  // whatever still runs gives way
    effect_.Cancel();
    for (const Fighter& fighter : match_.fighters)
      if (fighter.actor) fighter.actor->Recover();
  }
  Task<> Show(int phase, PlayType winner) {
    if (winner == PlayType::None || kPhaseThemes[size_t(ThemeOf(match_))].effect == PhaseEffect::Song) co_return;
    const Json& outcome = OutcomeOf(match_.phases[size_t(phase)], FactionOf(match_, winner));
    const auto bundle = SeasonBundle(match_, outcome["win_animation"]);
    StageEffectPtr strike = bundle ? StageEffect::Take(*bundle, kStrike) : nullptr;
    if (!strike) strike = CommonStrike();
    std::vector<Task<>> strikes;
    for (const auto& [by, at] : Opposite(match_, winner)) strikes.push_back(Strike(by, {at}, strike));
    co_await All(std::move(strikes));
  }

  Match& match_;
  Task<> effect_;
};
const MechanicKind kPhaseEnd{"phase end", [](const Match& match) { return !match.phases.empty(); },
                             [](BattleRoom& room) { return std::make_unique<PhaseEnd>(room); }};

}  // namespace
}  // namespace game
