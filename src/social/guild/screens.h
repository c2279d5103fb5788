#pragma once
// What one screen of the guild opens from another.

#include "foundation/hint_tags.h"
#include "platform/run/task.h"

namespace game {

void ShowGuildDuties();       // who may do what, and does it
void ShowGuildApplicants();   // who wants to join
void ShowGuildInvitations();  // which guilds want the player
void ShowGuildGuests();       // friends, to be invited
void FoundGuild();
void RenameGuild();
void EditGuildDescription();
void EditGuildRule();
void ShowGuildRise(const GuildLevel& before, const GuildLevel& now);

}  // namespace game
