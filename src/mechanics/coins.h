#pragma once
// Coins: while a season holds a festival, some notes of a song bring one. A round of nothing but coins may follow.

#include "mechanics/bonus_round.h"

namespace game {

// The round that a result has brought; none: nobody gets one.
std::optional<BonusRound> CoinRound(const Match& match, const Json& result);

}  // namespace game
