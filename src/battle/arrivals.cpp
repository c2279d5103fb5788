#include "battle/arrivals.h"

#include <algorithm>
#include <numeric>
#include <random>

#include "platform/tree/tween.h"
#include "stage/actor.h"
#include "stage/entry_effects.h"

namespace game {
namespace {

constexpr double kStill = 1000, kZoom = 0.3;     // ms of an empty stage; s
constexpr double kLast = 800;                    // ms until the last of many follows
constexpr int64_t kLong = 1000, kReserve = 200;  // ms: one that takes so long gets a little more

struct Arrival {
  int64_t ms = 0;
  float camera = 0;
  bool god = false;
};
Arrival ArrivalOf(const Fighter& fighter) {
  Arrival all;
  if (!fighter.team) return all;
  for (const StageEffectPtr& effect : fighter.team->entry) {
    if (!effect) continue;
    all.ms += effect->ms;
    all.camera = std::max(all.camera, effect->camera);
    all.god |= effect->god;
  }
  return all;
}

Task<> ArriveAfter(double ms, std::shared_ptr<Match> match, size_t who) {
  co_await Delay(ms);
  const Fighter& fighter = match->fighters[who];
  fighter.actor->object.SetActive(true);
  co_await Arrive(fighter.actor->body, fighter.team->entry, fighter.side == PlayType::Boss);
}

}  // namespace

// Gods come when all others are there.
int64_t ArrivalTime(const Match& match) {
  int64_t common = 0, gods = 0;
  for (const Fighter& fighter : match.fighters) {
    const Arrival arrival = ArrivalOf(fighter);
    int64_t& longest = arrival.god ? gods : common;
    longest = std::max(longest, arrival.ms);
  }
  const int64_t time = common + gods;
  return time > kLong ? time + kReserve : time;
}

Task<> ShowArrivals(std::shared_ptr<Match> match) {
  Camera* camera = FindAny<Camera>();
  const float size = camera ? camera->size : 0;
  float zoom = 0;
  for (const Fighter& fighter : match->fighters) {
    const Arrival arrival = ArrivalOf(fighter);
    zoom = std::max(zoom, arrival.camera);
    if (fighter.actor && arrival.ms > 0) fighter.actor->object.SetActive(false);
  }
  const Scope all_there([match, camera = Ref(camera), size] {
    for (const Fighter& fighter : match->fighters)
      if (fighter.actor) fighter.actor->object.SetActive(true);
    if (camera) ZoomTo(camera.Get(), size, kZoom);
  });

  co_await Until([&] { return match->start && match->clock() >= *match->start; });
  co_await Delay(kStill);
  if (camera && zoom > 0) ZoomTo(camera, size * zoom, kZoom);
  // One after the other, in any order: none waits for long.
  const double gap = kLast / double(match->fighters.size());
  std::vector<int> order(match->fighters.size());
  std::iota(order.begin(), order.end(), 0);
  if (order.size() > 2) std::ranges::shuffle(order, std::mt19937(std::random_device()()));
  else std::ranges::fill(order, 0);
  for (const bool gods : {false, true}) {
    std::vector<Task<>> arriving;
    for (const Fighter& fighter : match->fighters) {
      const Arrival arrival = ArrivalOf(fighter);
      if (!fighter.actor || arrival.ms == 0 || arrival.god != gods) continue;
      arriving.push_back(ArriveAfter(order[arriving.size()] * gap, match, size_t(&fighter - match->fighters.data())));
    }
    co_await All(std::move(arriving));
  }
}

}  // namespace game
