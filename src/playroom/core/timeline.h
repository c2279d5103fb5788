#pragma once

#include <climits>
#include <deque>
#include <vector>

#include "playroom/core/note.h"

namespace game {

// The notes and stage events of one play, in time order. It owns its chart, so notes and events stay where they are.
class Timeline {
 public:
  Timeline(BeatmapModel chart, PlayType side);
  Timeline(const Timeline&) = delete;

  Note& Add(BeatmapActionModel action);  // in mid-play; shows with the next frame, scores nothing

  const PlayType side;  // the player's
  std::vector<Note> notes;
  std::deque<Note> added;  // they keep their places
  std::vector<const BeatmapAmbientModel*> ambient;
  int64_t NodeCount = 0;      // combo steps of both sides
  int64_t SelfNodeCount = 0;  // those of the player
  // Those that score for a side: for whoever sings it at his own screen also the notes of both sides, for a record not.
  int64_t Steps(PlayType side, bool shared, int from = INT_MIN, int to = INT_MAX) const;  // of notes in this time

 private:
  BeatmapModel chart_;
  std::deque<BeatmapActionModel> added_actions_;
};

}  // namespace game
