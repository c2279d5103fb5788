#pragma once
// How one player asks another to be friends, and what he then reads.

#include "shell/widgets/players.h"
#include "social/friends/friends.h"

namespace game {

// Of somebody's row: to ask him, or the words that it is done. `done` hears that he was asked.
PlayerRow::Action AskAction(const Acquaintance& whom, const char* event, std::function<void()> done);

// A toast about a player: the key's text has a place for his name.
void ShowPlayerToast(const PlayerInfoModel& player, const std::string& key);

}  // namespace game
