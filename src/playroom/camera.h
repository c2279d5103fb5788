#pragma once

#include <vector>

#include "platform/tree/tween.h"
#include "songs/beatmap.h"

namespace game {

// Moves the camera as the song asks. A stage's bundle may bring the places; without them it leans to either singer.
class StageCamera : public platform::Component {
 public:
  struct Config {
    std::vector<platform::Vec2> cameraPosition;
    std::vector<float> cameraOrthoSize;
  };
  void InitCameraByConfig(Config config);  // one without places changes nothing
  void ChangeCamera(const BeatmapAmbientModel& event);
  float reach = 1;     // how far it leans, unless the bundle says it
  bool still = false;  // it heeds no song

 private:
  platform::Camera* camera_ = object.GetOrAdd<platform::Camera>();
  Config config_;
};

}  // namespace game
