#include "social/guild/widgets.h"

#include "foundation/i18n.h"
#include "platform/draw/unicode.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/rank_text.h"
#include "social/friends/friends.h"
#include "social/friends/invitations.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kLamps = 10;

}  // namespace

void LampString::Show(int level) {
  label = I18N::TextWithArgs("guild_level", {std::to_string(level)});
  for (int i = 0; i < kLamps; ++i) {
    if (i == lamps.ChildCount()) MakeLayout("GuildLamp", lamps);
    lamps.Child(i).Find("lit").SetActive(i < (level - 1) % kLamps + 1);
  }
}

void GuildRow::Show(const GuildInfo& guild, std::vector<Action> actions) {
  PlayerInfoModel card{.User = guild.leader.User, .RankInfo = guild.leader.RankInfo};
  if (!card.User) card.User = UserModel();
  card.User->ScreenName = guild.name;
  card.User->NameBox = {};
  std::string about = I18N::TextWithArgs("guild_level", {std::to_string(guild.level)}) + "  \u00B7  " +
                      std::to_string(guild.members) + "/" + std::to_string(guild.most);
  const Ranks least = guild.rule ? guild.rule->least : Ranks::None;
  if (Guild::HasRules() && least > Ranks::Bronze)
    about += "  \u00B7  " + I18N::TextWithArgs("guild_from_rank", {RankText(least)});
  PlayerRow::Show(card, about, std::move(actions));
  leader = NameOf(guild.leader.User);
}

// His duty, and where he sings. His guild is known here.
void ShowMember(PlayerRow& row, const GuildMember& member, std::vector<PlayerRow::Action> actions) {
  std::string line = StateLine(member.player);
  if (member.room)
    line = NameOfRoom(member.room->mode, member.room->side) + "  " + std::to_string(member.room->taken) + "/" +
           std::to_string(member.room->seats);
  if (member.Duty() == GuildDuty::Leader) line = I18N::Text("guild_leader") + "  \u00B7  " + line;
  if (member.Duty() == GuildDuty::ViceLeader) line = I18N::Text("guild_vice_leader") + "  \u00B7  " + line;
  if (member.Key() == UserProfileManager::Instance().GetCurrentPlayerID())
    line = I18N::Text("vs_you") + "  \u00B7  " + line;
  PlayerInfoModel card = member.player;
  card.Guild.reset();
  row.Show(card, line, std::move(actions));
  row.ShowState(card.GameState);
}

void TrackGuild(const char* screen, const std::string& label) {
  Tracker::Send("v2_battle_mode_" + std::string(screen), label);
}

std::string AboutGuild(const GuildDetail& guild) {
  if (guild.description.empty()) return I18N::Text("guild_no_description");
  constexpr int kMostLines = 8, kMostLetters = 200;
  std::string about = platform::AsWritten(platform::CutToUtf16(guild.description, kMostLetters));
  int lines = 1;
  for (char& letter : about)
    if (letter == '\n' && ++lines > kMostLines) letter = ' ';
  return about;
}

void FollowGuild(BaseDialog* dialog, std::function<void(const GuildDetail&)> show) {
  Guild& guild = Guild::Instance();
  guild.Detail.Now.Subscribe(dialog, std::move(show));
  guild.Detail.Refused.Subscribe(dialog, [=] { dialog->Dismiss(); });
  AppState::Guild.Subscribe(dialog, [=](const auto& mine) {
    if (!mine) dialog->Dismiss();
  });
}

void EndWithDuty(BaseDialog* dialog) {
  const auto now = [] { return std::pair(Guild::Id(), Guild::Duty()); };
  AppState::Guild.Subscribe(dialog, [=, before = now()](const auto&) {
    if (now() != before) dialog->Dismiss();
  });
}

}  // namespace game
