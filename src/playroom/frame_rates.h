#pragma once
// How smoothly a play runs: added to its room, it tells the log when the room closes.

#include "platform/tree/view.h"

namespace game {

class FrameRates : public platform::Component {
 public:
  explicit FrameRates(std::string room) : room_(std::move(room)) {}

 private:
  void Frame() override;
  void Destroyed() override;

  const std::string room_;
  double settled_ = 0;  // s since the room opened; what loads at first doesn't count
  double sum_ = 0, longest_ = 0;
  int frames_ = 0, late_ = 0;
};

}  // namespace game
