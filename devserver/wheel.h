#pragma once
// The season's wheel: boards of prizes that are drawn for season points, one board after the other, and goods for what
// is left.

#include "devserver/server.h"
#include "models/reward.h"

namespace game::devserver {

constexpr int kDrawPrice = 30;  // season points

struct Trade {
  Rewards rewards;
  std::string pid;  // of the prize
  int cost = 0;
};
std::optional<Trade> DrawBoard(const Request& request, const std::string& id);  // none when there is nothing to draw,
std::optional<Trade> BuyGoods(const Request& request, const std::string& id);   // or too few points

}  // namespace game::devserver
