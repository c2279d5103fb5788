#include "mechanics/flying_coins.h"

namespace game {
namespace {

constexpr double kInSight = 2100;  // ms before its note a coin sets out
constexpr float kHeart = 1.3f;     // above the feet
constexpr float kSmall = 0.6f;     // of those on the lanes
constexpr int kInFront = 12;       // of all singers

}  // namespace

void FlyingCoins::Send(const std::vector<ComingCoin>& coins, double now) {
  for (; sent_ < coins.size() && coins[sent_].ts - kInSight <= now; ++sent_) {
    const ComingCoin& coin = coins[sent_];
    if (coin.ts <= now || !coin.to->actor) continue;
    const Object made = Object::Make("coin");
    look_ ? look_->Make(made) : MakeLayout("Coin", made);
    made.SetSorting(kInFront);
    flying_.push_back({coin, made, coin.to->actor->Feet().x < 0 ? -1.f : 1.f});
  }
}

void FlyingCoins::Take(const Fighter& by, const Hit& hit) {
  std::erase_if(flying_, [&](const Flight& flight) {
    const bool his = flight.coin.to == &by && flight.coin.ts == hit.ts && flight.coin.lane == hit.lane;
    if (his) flight.object.Destroy();
    return his;
  });
}

std::vector<ComingCoin> FlyingCoins::Move(double now) {
  std::vector<ComingCoin> arrived;
  std::erase_if(flying_, [&](const Flight& flight) {
    const Ref<Actor>& to = flight.coin.to->actor;
    const Vec2 feet = to->Feet();
    const float size = to->object.Scale().y;
    const float x = std::abs(feet.x) + way_.speed * float(flight.coin.ts - now) / 1000;
    flight.object.SetPosition({flight.side * x, feet.y + kHeart * size});
    flight.object.SetScale(kSmall * kOnStage * size);
    if (x > -way_.beyond) return false;
    flight.object.Destroy();
    arrived.push_back(flight.coin);
    return true;
  });
  return arrived;
}

}  // namespace game
