#pragma once
// The winner decides what the loser gets: what everybody has, or what one of his singers has brought. Whoever doesn't
// decide in time leaves it to chance.

#include "battle/match.h"

namespace game {

inline constexpr const char* kCommonFate = "__Default__";
// Of the player, or of the rival he has lost to; ahead: points. Brings the id of a singer, kCommonFate, or after a draw "".
Task<std::string> DecideFate(std::shared_ptr<Match> match, int ahead);

}  // namespace game
