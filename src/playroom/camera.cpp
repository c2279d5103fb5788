/*
 * Turns the camera events of a song into tweens of the camera's place and size, between places
 * that are either configured beforehand or built in.
 */
#include "playroom/camera.h"

namespace game {
using namespace platform;

void StageCamera::InitCameraByConfig(Config config) {
  if (config.cameraPosition.empty() || config.cameraOrthoSize.empty()) return;
  config_ = std::move(config);
  object.SetPosition(config_.cameraPosition[0]);
  camera_->size = config_.cameraOrthoSize[0];
}

void StageCamera::ChangeCamera(const BeatmapAmbientModel& event) {
  if (still) return;
  constexpr float kSides[] = {0, -1, 1};
  constexpr double kTime = 0.5;
  const auto turn = size_t(event.cameraTurnType);
  const bool configured = !config_.cameraPosition.empty();
  const double seconds = configured ? event.cameraMoveTime / 1000.0 : kTime;
  // The shorter list decides, as both are read at `turn`: three positions and two sizes allow only
  // turns 0 and 1.
  const size_t places =
      configured ? std::min(config_.cameraPosition.size(), config_.cameraOrthoSize.size()) : std::size(kSides);
  if (turn >= places) return;
  // A move still running would pull against the new one.
  KillTweens(object);
  KillTweens(camera_);
  MoveTo(object, configured ? config_.cameraPosition[turn] : Vec2{kSides[turn] * reach, 0}, seconds);
  if (configured) ZoomTo(camera_, config_.cameraOrthoSize[turn], seconds);
}

}  // namespace game
