// A battle that travels: at times that its server tells, a tram goes by, and behind it the stage is somewhere else.

#include "content/play_room_bundles.h"
#include "mechanics/npc.h"
#include "mechanics/phases.h"
#include "mechanics/season_bundles.h"
#include "platform/tree/tween.h"
#include "stage/backdrop.h"

namespace game {
namespace {

constexpr double kCovers = 550, kPasses = 1100;  // ms: when the tram hides the stage, and when it has gone
constexpr float kClose = 1 / 1.15f;              // of the camera's usual size, for a moment
constexpr double kZoom = 0.5, kBack = 0.15;      // s
constexpr int kInFront = 30;                     // of all on the stage
constexpr int kAerial = 2;                       // "type" of a place above the ground

struct Stop {
  int64_t ts = 0;  // ms of the song
  Bundle bundle;
  std::string name;  // of its template
  bool aerial = false;
};
std::vector<Stop> StopsOf(Match& match) {
  std::vector<Stop> stops;
  for (const Json& told : match.detail["switches"].Items()) {
    const Json& place = told["next_bg"];
    if (const auto bundle = SeasonBundle(match, place["resource"]))
      stops.push_back({told["ts"].Int(), *bundle, place["name"].String(), place["type"].Int() == kAerial});
  }
  return stops;
}

class Tour : public Mechanic {
 public:
  explicit Tour(BattleRoom& room) : room_(room), stops_(StopsOf(*room.match)) {}
  void Frame(double now) override {
    for (size_t i = stops_.size(); i-- > 0;)
      if (double(stops_[i].ts) <= now) return stop_.Want(int(i));
  }

 private:
  Task<> Travel(int to) {
    const Stop& stop = stops_[size_t(to)];
    const Background place{Template::Take(stop.bundle, stop.name),
                           co_await SimpleAssetBundleManager::GetVideoPath(stop.bundle, stop.name)};
    const Object tram = Object::Make("tram");
    const Scope gone([tram] { tram.Destroy(); });
    MakeLayout("PassingTram", tram);
    tram.SetSorting(kInFront);
    co_await Delay(kCovers);
    if (room_.backdrop && (place.scene || !place.film.empty())) room_.backdrop->Leave(place);
    for (const Fighter& fighter : room_.match->fighters)
      if (fighter.actor) fighter.actor->body->SetFlying(stop.aerial);
    room_.match->loaded.Of<Aloft>() = stop.aerial ? std::make_shared<Aloft>() : nullptr;
    for (Npc* guest : FindAll<Npc>()) guest->Fly(stop.aerial);
    if (Camera* const camera = Camera::Main()) ZoomTo(camera, view_ * kClose, kZoom).Next(ZoomTo(camera, view_, kBack));
    co_await Delay(kPasses - kCovers);
  }

  BattleRoom& room_;
  const std::vector<Stop> stops_;
  const float view_ = Camera::Main() ? Camera::Main()->size : 0;  // of the camera at rest: a race hurries it
  Follower<int> stop_{-1, [this](int to) { return Travel(to); }};
};
const MechanicKind kTour{"tour",
                         [](const Match& match) {
                           return PhaseThemeOf(match).match == PhaseTheme::Race &&
                                  !match.detail["switches"].Items().empty();
                         },
                         [](BattleRoom& room) { return std::make_unique<Tour>(room); }};

}  // namespace
}  // namespace game
