#include "playroom/core/play_states.h"

#include <utility>

namespace game {

void PlayStates::Enter(PlayState next) {
  const PlayState from = std::exchange(current_, next);
  if (next == PlayState::Playing || next == from) return;
  if (next == PlayState::Paused) {
    room_.SetTimeScale(0);
    room_.SetPlaying(false);
    room_.StopCount();
    room_.ShowPause(true);
  } else {
    room_.SetTimeScale(1);
    room_.Ended(next);
  }
}

void PlayStates::Play() {
  const PlayState from = std::exchange(current_, PlayState::Playing);
  room_.ShowPause(false);
  const auto start = [&room = room_] {
    room.SetTimeScale(1);
    room.SetPlaying(true);
  };
  if (from == PlayState::Paused) room_.CountIn(start);
  else start();
}

}  // namespace game
