// How teams sound and end: six at once strike more quietly, and in two old seasons the winners have the stage for
// themselves before the result.

#include <algorithm>

#include "battle/battle_room.h"
#include "foundation/sounds.h"
#include "modes/teamvs/sides.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kScares = 14, kCelebrate[] = {14, 15};            // seasons
constexpr float kQuiet = -10;                                   // dB
constexpr double kCover = 0.5, kApplause = 300, kShown = 3500;  // s; ms; ms from the cover on
constexpr float kToTheMiddle = 1.4f;                            // units of the stage
constexpr double kScare = 1400;                                 // ms

struct Quieter : Mechanic {
  Quieter() { SetMixer(AudioManager::SFX_MIDEFFECT_VOL, kQuiet); }
  ~Quieter() override { SetMixer(AudioManager::SFX_MIDEFFECT_VOL, 0); }
};

class Celebration : public Mechanic {
 public:
  explicit Celebration(BattleRoom& room) : room_(room) {}

  void PhaseWon(int, PlayType side) override {
    const bool lost = side != PlayType::None && side != room_.match->Self().side;
    if (lost && room_.match->season->SeasonID == kScares) scare_ = Scare(room_.object);
  }
  Task<> Bow(Json result) override {
    enum Result { Lost, Drawn, Won };
    const PlayType own = room_.match->Self().side, other = own == PlayType::Bf ? PlayType::Boss : PlayType::Bf;
    const int64_t told = result["result"].Int(Drawn);
    if (told != Drawn) co_await Show(told == Won ? own : other);
  }

 private:
  static Task<> Scare(Object screen) {
    const Object gull = MakeLayout("GullLands", screen);
    const Scope gone([gull] { gull.Destroy(); });
    SEPlayer::Instance().PlayOneShot("SE_Bubble");
    gull.SetScale(0.2f);
    ScaleTo(gull, 1.15f, 0.1).Next(ScaleTo(gull, 1, 0.1));
    FadeTo(gull, 0, 0.3).After(kScare / 1000 - 0.3);
    co_await Delay(kScare);
  }

  Task<> Show(PlayType winners) {
    const Object curtain = MakeLayout("TeamCurtain", room_.object);
    const Object dark = curtain.FindBelow("dark");
    const Text verdict(curtain.FindBelow("verdict"));
    verdict.SetAlpha(0);
    dark.SetAlpha(0);
    co_await FadeTo(dark, 1, kCover);
    for (const Object& part : room_.object.Children())
      if (part != curtain) part.SetAlpha(0);
    for (const Fighter& fighter : room_.match->fighters) {
      if (!fighter.actor) continue;
      fighter.actor->object.SetActive(fighter.side == winners);
      const Spot spot = fighter.spot.value_or(SpotInTeam(size_t(fighter.place)));
      fighter.actor->Stand(spot.by - Vec2{kToTheMiddle, 0}, spot.scale, spot.order);
    }
    const int faction = winners == PlayType::Boss ? 0 : 1;
    verdict = SideText(&TeamVSTermModel::Win, faction);
    verdict.SetColor(SideColor(faction));
    const Task<> cheers = Cheer(winners);
    co_await FadeTo(dark, 0, kCover);
    SEPlayer::Instance().PlayOneShot("SE_Win_Arena");
    co_await Delay(kApplause);
    FadeTo(verdict, 1, kCover);
    co_await Delay(kShown - 2000 * kCover - kApplause);
  }
  Task<> Cheer(PlayType winners) {
    constexpr double kBeat = 500;  // ms
    for (;; co_await Delay(kBeat))
      for (const Fighter& fighter : room_.match->fighters)
        if (fighter.side == winners && fighter.actor) fighter.actor->Sing(GameDetailKeyType::Third, true);
  }

  BattleRoom& room_;
  Task<> scare_;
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
