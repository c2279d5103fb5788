#pragma once
// Whoever gets too many invitations or emoticons from somebody is left in peace: this time, or for fifteen minutes.

#include "models/player.h"
#include "platform/run/task.h"

namespace game {

enum class IgnoreType { GameInvite = 1, Emotion, Guild };

struct Annoyance {
  IgnoreType what{};
  bool by_guild = false;  // the guild's invitations; they can only be ignored for a while
};

Task<bool> AskToIgnore(PlayerInfoModel who, Annoyance annoyance);  // true: the player will be left in peace
bool IsIgnored(IgnoreType what, const std::string& player);        // by this device, until the game ends

}  // namespace game
