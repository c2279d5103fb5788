#include "playroom/road.h"

#include "playroom/next_scene.h"
#include "shell/beginner_guider_helper.h"
#include "shell/scene_helper.h"
#include "telemetry/ad_helper.h"

namespace game {

const Road kPlain{PlayMode::Stage};

const Road& Road::Of(PlayMode mode) {
  const Road* own = Find(mode);
  return own ? *own : kPlain;
}

void Road::ToResult(PlayPtr play) {
  AfterAd(*play, [mode = play->mode] { SceneHelper::ShowResultRoom(mode); });
}

void Road::AfterAd(const Play& play, std::function<void()> way) {
  if (play.Meta().Sid == BeginnerGuiderHelper::SID) return LeaveBy(way);
  ADHelper::TryShow(ADPlacement::passive, [way = std::move(way)](bool) { LeaveBy(way); });
}

}  // namespace game
