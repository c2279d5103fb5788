// How teams sound and end: six at once strike more quietly, and in two old seasons the winners have the stage for
// themselves before the result.

#include <algorithm>

#include "battle/battle_room.h"
#include "foundation/sounds.h"
#include "mechanics/curtain.h"
#include "mechanics/strike.h"
#include "models/season.h"
#include "modes/teamvs/sides.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kCelebrate[] = {14, 15};                           // seasons
constexpr float kQuiet = -10;                                    // dB
constexpr float kToTheMiddle = 1.4f;                             // units of the stage
constexpr double kApplause = 300, kCheered = 2200, kBeat = 500;  // ms

struct Quieter : Mechanic {
  Quieter() { SetMixer(AudioManager::SFX_MIDEFFECT_VOL, kQuiet); }
  ~Quieter() override { SetMixer(AudioManager::SFX_MIDEFFECT_VOL, 0); }
};

class Celebration : public Mechanic {
 public:
  explicit Celebration(BattleRoom& room) : room_(room) {}

  Task<> Bow(Json result) override {
    enum Result { Lost, Drawn, Won };
    const PlayType own = room_.match->Self().side;
    const int64_t told = result["result"].Int(Drawn);
    if (told == Drawn) co_return;
    const PlayType winners = told == Won ? own : Opposite(own);
    co_await Change(Curtain::Dark, [&] { LeaveAlone(winners); });
    SEPlayer::Instance().PlayOneShot("SE_Win_Arena");
    const Task<> cheers = Cheer(winners);
    co_await Delay(kApplause);
    const Text verdict(MakeLayout("Victory", room_.object.Parent()).FindBelow("word"));
    const int faction = winners == PlayType::Boss ? 0 : 1;
    verdict = SideText(&TeamVSTermModel::Win, faction);
    verdict.SetColor(SideColor(faction));
    verdict.SetAlpha(0);
    FadeTo(verdict, 1, 0.5);
    co_await Delay(kCheered);
  }

 private:
  void LeaveAlone(PlayType winners) const {
    room_.object.SetAlpha(0);
    for (const Fighter& fighter : room_.match->fighters) {
      if (!fighter.actor) continue;
      fighter.actor->object.SetActive(fighter.side == winners);
      const Spot spot = SpotOf(*room_.match, fighter);
      fighter.actor->Stand(spot.by - Vec2{kToTheMiddle, 0}, spot.scale, spot.order);
    }
  }
  Task<> Cheer(PlayType winners) const {
    for (;; co_await Delay(kBeat))
      for (const Ref<Actor>& actor : ActorsOf(*room_.match, winners)) actor->Sing(GameDetailKeyType::Third, true);
  }
  BattleRoom& room_;
};

bool OfTeams(const Match& match) { return match.mode == PlayMode::TeamVS; }
const MechanicKind kQuieter{"quieter strikes", OfTeams, [](BattleRoom&) { return std::make_unique<Quieter>(); }};
const MechanicKind kCelebration{"celebration",
                                [](const Match& match) {
                                  return OfTeams(match) && match.season &&
                                         std::ranges::count(kCelebrate, match.season->SeasonID);
                                },
                                [](BattleRoom& room) { return std::make_unique<Celebration>(room); }};

}  // namespace
}  // namespace game
