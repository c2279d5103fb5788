#include "playroom/core/play_states.h"

namespace game {

void PlayStates::Enter(PlayState next) {
  const PlayState from = current_;
  room_.GameStateChanged(from, next);
  switch (next) {
    case PlayState::Playing:
      break;
    case PlayState::Pause:
      if (from == PlayState::Pause) break;
      room_.SetTimeScale(0);
      room_.SetStage(true);
      room_.TryDismissCountDownNode();
      room_.ShowPauseNode();
      break;
    case PlayState::Over:
      room_.SetTimeScale(1);
      room_.WillToNext();
      room_.TryProcessToNext();
      break;
    case PlayState::Quite:
      room_.SetTimeScale(1);
      room_.WillQuite();
      room_.ProcessQuit();
      break;
    case PlayState::Restart:
      room_.SetTimeScale(1);
      room_.WillQuite();
      room_.ProcessRestartHandler();
      break;
  }
  current_ = next;
}

void PlayStates::Play() {
  const PlayState from = current_;
  room_.GameStateChanged(from, PlayState::Playing);
  room_.TryDismissPauseNode();
  const auto start = [&room = room_] {
    room.SetTimeScale(1);
    room.SetStage(false);
    room.ChangePlaying(true);
  };
  if (from == PlayState::Pause) {
    room_.ShowCountDownStartNode(start);
    room_.DealWhenCountDownFinished();
  } else {
    start();
  }
  current_ = PlayState::Playing;
}

}  // namespace game
