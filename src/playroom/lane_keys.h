#pragma once

#include <array>

#include "platform/tree/animator.h"
#include "playroom/gamepad.h"
#include "songs/beatmap.h"

namespace game {

// The four lane keys, dressed with a skin. Its object's origin is that of the lanes.
class LaneKeys : public platform::Component {
 public:
  void Dress(const GamePadAppearanceConfig& skin);
  void Press(GameDetailKeyType lane, bool down);
  void PlayKeyEffect(GameDetailKeyType lane);   // a press, or a hit
  void PlayHoldEffect(GameDetailKeyType lane);  // a hold has begun
  void PlayRivalEffect(GameDetailKeyType lane);
  platform::Object KeyBoard(GameDetailKeyType lane) const { return lanes_[size_t(lane)].key; }

  // What a note shows: "head", "body", "tail", or of the other side "rivalHead", "rivalBody". Never shown itself.
  platform::Object NotePart(GameDetailKeyType lane, const char* part) const;

 private:
  struct Lane {
    platform::Object key, down, parts;
    platform::Animator hit, hold, dark;
  };
  std::array<Lane, kLaneCount> lanes_;
};

}  // namespace game
