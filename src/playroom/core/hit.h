#pragma once
// What a player does: the one at this screen, a recorded one, one far away, the computer. All that a battle counts,
// shows and sends is made of these.

#include <array>
#include <cstdint>

#include "songs/beatmap.h"

namespace game {

struct Hit {
  enum Kind : int { Touch, Judged };  // a touch without a note only moves the character
  Kind kind = Judged;
  GameDetailKeyType lane{};
  int ts = 0;     // of the note, ms of music time
  int at = 0;     // of the touch, or when the note was missed
  int check = 0;  // of a hold: 0 its head, else the number of its check point
  InnerHitResult result = InnerHitResult::None;
  double score = 0;                 // its player's, after it
  int combo = 0, phase_score = -1;  // likewise; -1: no phase is running
  int role = 0;                     // which of the player's characters did it
  int effect = 0;                   // EffectNodeType
};

// What one player has made of the song so far.
struct Tally {
  double score =
      0;  // what a hit is worth say Judge(), the local server's AddsUp() and the result page: change all three
  int combo = 0, max_combo = 0;
  std::array<int, 6> results{};  // by InnerHitResult

  void Judge(Hit& hit, int full_score, int64_t steps) const;  // gives it score and combo
  void Take(const Hit& hit);                                  // counts it
  int Count(InnerHitResult result) const { return results[size_t(result)]; }
  int Points() const;  // as they are shown
};
float ScoreShare(InnerHitResult result);  // of a step's points

}  // namespace game
