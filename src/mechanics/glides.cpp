// In an old season two singers change places whenever the lead changes.

#include "mechanics/strike.h"
#include "platform/run/follower.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr int kSeason = 8;
constexpr float kWide = 6.5f, kGlide = -2 * Actor::kAlone.x;  // of the camera; to the place of the other
constexpr double kSeconds = 0.5;

class Glides : public Mechanic {
 public:
  explicit Glides(BattleRoom& room) : match_(room.match) {
    if (auto* camera = Camera::Main()) camera->size = kWide;
  }
  // Even, they stay as they are.
  void Judged(Fighter&, const Hit&, const Note*) override {
    const int boss = SideScore(*match_, PlayType::Boss), bf = SideScore(*match_, PlayType::Bf);
    if (boss != bf) boss_leads_.Want(boss > bf);
  }

 private:
  static Task<> Glide(std::shared_ptr<Match> match, bool apart) {
    for (const Fighter& fighter : match->fighters)
      if (fighter.actor) fighter.actor->Stand({apart ? kGlide : 0, 0}, 1, 0, kSeconds);
    co_await Delay(kSeconds * 1000);
  }
  const std::shared_ptr<Match> match_;
  Follower<bool> boss_leads_{false, [match = match_](bool apart) { return Glide(match, apart); }};
};
const MechanicKind kGlides{
    "glides",
    [](const Match& match) { return match.season && match.season->SeasonID == kSeason && match.fighters.size() == 2; },
    [](BattleRoom& room) { return std::make_unique<Glides>(room); }};

}  // namespace
}  // namespace game
