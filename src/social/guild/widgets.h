#pragma once
// How guilds and their members show, wherever they do.

#include "foundation/dialog.h"
#include "platform/ui/list.h"
#include "shell/widgets/players.h"
#include "social/guild/guild.h"

namespace game {

constexpr float kMemberHeight = 152, kGuildHeight = 200;  // of a PlayerRow, a GuildRow

class LampString : public View {  // a guild's level: so many lamps are lit
 public:
  void Show(int level);

 private:
  Object lamps = ui("lamps");
  Text label = ui("label");
};

class GuildRow : public PlayerRow {  // a guild among others, with its leader
 public:
  void Show(const GuildInfo& guild, std::vector<Action> actions);

 private:
  Text leader = ui("leader");
};

std::string AboutGuild(const GuildDetail& guild);  // as its leader wrote it, but no tag in it works, and it has an end

void ShowMember(PlayerRow& row, const GuildMember& member, std::vector<PlayerRow::Action> actions);

void TrackGuild(const char* screen, const std::string& label);

// Tells the dialog what comes of the guild. It goes with the player's place there.
void FollowGuild(BaseDialog* dialog, std::function<void(const GuildDetail&)> show);

// Whoever may do something else from now on, has come into a guild or is outside, loses the dialog.
void EndWithDuty(BaseDialog* dialog);

}  // namespace game
