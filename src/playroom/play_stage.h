#pragma once
// What stands behind the lanes: characters and backgrounds. The room tells it what happens. It builds its objects at
// the root of the scene, where the camera sees them below all canvases; the lanes leave the upper half to them.

#include <functional>
#include <memory>

#include "playroom/core/note.h"

namespace game {

struct Play;

struct PlayStage {
  virtual ~PlayStage() = default;
  virtual void UpdateAnimation(double /*now*/) {}          // each frame, after all else; ms of music time
  virtual void RefreshWith(const Note&) {}                 // a judgement was counted
  virtual void ChangeStage(const BeatmapAmbientModel&) {}  // the song asks for other characters or backgrounds
  virtual void SetPlaying(bool) {}                         // with the music
  bool touched = false;                                    // a finger is on the lanes

  static inline std::function<std::unique_ptr<PlayStage>(const Play&)> Make = [](auto&) {
    return std::make_unique<PlayStage>();
  };
};

}  // namespace game
