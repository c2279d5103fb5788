#pragma once
// Star boosters: while one runs, won matches bring more. One can also be spent on the match just won.

#include "platform/run/task.h"

namespace game {

struct StarBooster {
  static bool Offered();                // for the last match
  static platform::Task<bool> Boost();  // it, if the player agrees; the season then has its new difference
};

}  // namespace game
