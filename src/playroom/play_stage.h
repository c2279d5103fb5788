#pragma once
// What stands behind the lanes: characters and backgrounds. The room tells it what happens. It builds its objects at
// the root of the scene, where the camera sees them below all canvases; the lanes leave the upper half to them.

#include <functional>
#include <memory>

#include "playroom/core/note.h"

namespace game {

struct PlayStage {
  virtual ~PlayStage() = default;
  virtual void UpdateAnimation(double /*now*/) {}          // each frame, after all else; ms of music time
  virtual void RefreshWith(const Note&) {}                 // a judgement was counted
  virtual void ChangeStage(const BeatmapAmbientModel&) {}  // the song asks for other characters or backgrounds
  virtual void SetStage(bool /*pause*/) {}                 // with the music
  virtual void ChangePlaying(bool) {}                      // the characters' own movements

  // Makes the stage of the play that PlayRoomCenter holds.
  static inline std::function<std::unique_ptr<PlayStage>()> Make = [] { return std::make_unique<PlayStage>(); };
};

}  // namespace game
