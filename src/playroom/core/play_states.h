#pragma once

#include <functional>

namespace game {

enum class PlayState { Playing, Pause, Over, Quite, Restart };

// What a room does when its play changes state.
struct RoomFlow {
  virtual ~RoomFlow() = default;
  virtual void GameStateChanged(PlayState /*from*/, PlayState /*to*/) {}
  virtual void SetTimeScale(float) {}       // of the whole app; a room that is left in another way sets it back to 1
  virtual void SetStage(bool /*pause*/) {}  // music and stage
  virtual void ChangePlaying(bool) {}       // the characters' animations
  virtual void ShowPauseNode() {}
  virtual void TryDismissPauseNode() {}
  virtual void ShowCountDownStartNode(std::function<void()> /*finish*/) {}
  virtual void DealWhenCountDownFinished() {}  // called when the countdown has begun
  virtual void TryDismissCountDownNode() {}
  virtual void WillToNext() {}  // the stage is finished; release the play
  virtual void TryProcessToNext() {}
  virtual void WillQuite() {}  // release the play
  virtual void ProcessQuit() {}
  virtual void ProcessRestartHandler() {}
};

// Whether a play runs, waits or has ended. It begins in Pause. Any state may follow any other.
class PlayStates {
 public:
  explicit PlayStates(RoomFlow& room) : room_(room) {}

  PlayState Current() const { return current_; }
  void Enter(PlayState next);
  void Play();  // out of a pause through the countdown, during which the state is Playing already

 private:
  RoomFlow& room_;
  PlayState current_ = PlayState::Pause;
};

}  // namespace game
