#pragma once

#include <functional>

namespace game {

enum class PlayState { Playing, Paused, Over, Quit, Restart };

// What a room does when its play changes state.
struct RoomFlow {
  virtual ~RoomFlow() = default;
  virtual void SetTimeScale(float) {}  // of the whole app; a room that is left in another way sets it back to 1
  virtual void SetPlaying(bool) {}     // music and stage
  virtual void ShowPause(bool) {}
  virtual void CountIn(std::function<void()> /*start*/) {}
  virtual void StopCount() {}
  virtual void Ended(PlayState /*how*/) {}  // for good; the room leaves
};

// Whether a play runs, waits or has ended. It begins paused. Any state may follow any other.
class PlayStates {
 public:
  explicit PlayStates(RoomFlow& room) : room_(room) {}

  PlayState Current() const { return current_; }
  void Enter(PlayState next);
  void Play();  // out of a pause through the count, during which the state is Playing already

 private:
  RoomFlow& room_;
  PlayState current_ = PlayState::Paused;
};

}  // namespace game
