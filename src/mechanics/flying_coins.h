#pragma once
// Coins that come flying from the edge of the stage, each past its singer towards the others.

#include "battle/battle_room.h"

namespace game {

struct ComingCoin {  // with a note, for whoever sings it
  int ts;
  GameDetailKeyType lane;
  const Fighter* to;
};

class FlyingCoins {
 public:
  struct Way {
    float speed, beyond;  // units of the stage: a second; from its middle to where they arrive, on the other side
  };
  FlyingCoins(Way way, TemplatePtr look) : way_(way), look_(std::move(look)) {}  // no look: the game's own

  void Send(const std::vector<ComingCoin>& coins, double now);  // by time; those that are in sight now
  void Take(const Fighter& by, const Hit& hit);
  std::vector<ComingCoin> Move(double now);  // brings those that have arrived, because nobody took them

 private:
  struct Flight {
    ComingCoin coin;
    Object object;
    float side;  // from which it comes; meanwhile singers may change places
  };
  const Way way_;
  const TemplatePtr look_;
  std::vector<Flight> flying_;
  size_t sent_ = 0;
};

}  // namespace game
