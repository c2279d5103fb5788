#pragma once

#include <vector>

#include "playroom/core/note.h"

namespace game {

// The notes and stage events of one play, in time order. It owns its chart, so notes and events stay where they are.
class Timeline {
 public:
  Timeline(BeatmapModel chart, PlayType side);
  Timeline(const Timeline&) = delete;

  std::vector<Note> notes;
  std::vector<const BeatmapAmbientModel*> ambient;
  int64_t NodeCount = 0;      // combo steps of both sides
  int64_t SelfNodeCount = 0;  // those of the player

 private:
  BeatmapModel chart_;
};

}  // namespace game
