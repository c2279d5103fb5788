#pragma once
// The winner decides what the loser gets: what everybody has, or what one of his singers has brought. Whoever doesn't
// decide in time leaves it to chance.

#include "battle/match.h"
#include "realtime/link.h"

namespace game {

inline constexpr const char* kCommonFate = "__Default__";
// Of the player, or of the rival he has lost to; ahead: points. Brings the id of a singer, kCommonFate, or after a draw "".
// A live rival may have told it already.
Task<std::string> DecideFate(std::shared_ptr<Match> match, int ahead, std::string told);
std::string FateIn(const Message& message);  // "": none

}  // namespace game
