#pragma once
// What one screen of the guild opens from another.

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "platform/run/task.h"

namespace game {

void ShowGuildDuties();       // who may do what, and does it
void ShowGuildApplicants();   // who wants to join
void ShowGuildInvitations();  // which guilds want the player
void ShowGuildGuests();       // friends, to be invited
void FoundGuild();
BaseDialog* NewsOfEntry(std::string guild);  // that it has taken the player in; leads there. Not shown yet
void RenameGuild();
void EditGuildDescription();
void EditGuildRule();
void ShowGuildRise(const GuildLevel& before, const GuildLevel& now);

}  // namespace game
