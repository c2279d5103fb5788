// Who may do what in the guild, and does it: members, applicants, guests, its name and its rule.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/text_line.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/rank_text.h"
#include "social/guild/rights.h"
#include "social/guild/screens.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

constexpr const char* kScreen = "clan_more";

std::string OwnPlayer() { return UserProfileManager::Instance().GetCurrentPlayerID().value_or(""); }

struct Deed {  // what a member does to another, or to himself
  int right;
  const char *caption, *question;  // their keys
  const char *click, *done;        // in traces
  const char* path;
  std::optional<GuildDuty> duty = {};  // that the other gets
};
constexpr Deed kDeeds[] = {
    {Right::Transfer, TextKey("guild_transfer"), TextKey("vs_clan_confirm_transfer"), "click_transfer_leader",
     "transfer_leader_confirmed", "member/designate", GuildDuty::Leader},
    {Right::AssignViceLeader, TextKey("guild_set_vice_leader"), TextKey("vs_clan_confirm_desigate_vice_leader"),
     "click_set_vice_leader", "set_vice_leader_confirmed", "member/designate", GuildDuty::ViceLeader},
    {Right::AssignViceLeader, TextKey("guild_cancel_vice_leader"), TextKey("vs_clan_confirm_dismiss_vice_leader"),
     "click_cancel_vice_leader", "cancel_vice_leader_confirmed", "member/designate", GuildDuty::None},
    {Right::Remove, TextKey("guild_remove"), TextKey("vs_clan_confirm_remove"), "click_kick_out", "kick_out_confirmed",
     "member/remove"},
    {Right::Quit, TextKey("guild_quit"), TextKey("vs_clan_confirm_quit"), "click_leave_clan", "leave_clan_confirmed",
     "quit"},
    {Right::Disband, TextKey("guild_disband"), TextKey("vs_clan_confirm_disband"), "click_disband", "disband_confirmed",
     "disband"},
};

std::vector<const Deed*> DeedsFor(const GuildMember& member, const GuildDetail& guild) {
  int allowed = Allowed(Guild::Duty(), member.Duty(), member.Key() == OwnPlayer());
  if (!Guild::HasRules()) allowed &= ~Right::AssignViceLeader;
  const auto vice_leaders = std::ranges::count(guild.Full, GuildDuty::ViceLeader, &GuildMember::Duty);
  std::vector<const Deed*> deeds;
  for (const Deed& deed : kDeeds) {
    if (!(allowed & deed.right)) continue;
    const bool is_one = member.Duty() == GuildDuty::ViceLeader;
    if (deed.duty == GuildDuty::ViceLeader && (is_one || vice_leaders >= guild.vice_leaders)) continue;
    if (deed.duty == GuildDuty::None && !is_one) continue;
    deeds.push_back(&deed);
  }
  return deeds;
}

Task<> Do(Deed deed, GuildMember member) {
  TrackGuild(kScreen, deed.click);
  const bool leaves = deed.right == Right::Quit || deed.right == Right::Disband;
  const std::string question = I18N::TextWithArgs(deed.question, {NameOf(member.player.User)});
  if (!co_await DialogTool::Ask({.message = question, .doneText = I18N::Text(deed.caption)})) co_return;
  TrackGuild(kScreen, deed.done);
  Json body = Json::Object{{"guild_id", Guild::Id()}};
  if (!leaves) body.Set("player_id", member.Key());
  if (deed.duty) body.Set("guild_duty", int(*deed.duty));
  if (!co_await Guild::Instance().Do(deed.path, std::move(body))) co_return;
  if (leaves) Guild::Instance().Join({});  // which closes the guild's screens
  else Guild::Instance().Detail.Hurry();
}

class MemberDialog : public BaseDialog {  // what can be done to one of them
 public:
  void Fill(const GuildMember& member, const std::vector<const Deed*>& deeds) {
    EndWithDuty(this);
    ShowMember(*who, member, {});
    list.DestroyChildren();
    for (const Deed* deed : deeds) {
      const Button button(MakeLayout("MemberDeed", list));
      button.SetCaption(I18N::Text(deed->caption));
      button.OnClick([=, this, deed = *deed] {
        Dismiss();
        Do(deed, member);
      });
    }
  }

 private:
  PlayerRow* who = Open<PlayerRow>(ui("who"));
  Object list = ui("deeds");
};

class GuildDutiesDialog : public BaseDialog {
  void Created() override {
    TrackGuild(kScreen, "enter");
    members.Rows<PlayerRow>(
        kMemberHeight, [this] { return shown_.size(); }, [this](PlayerRow& row, int i) { Fill(row, shown_[i]); });
    nameButton.OnClick(RenameGuild);
    ruleButton.OnClick([] {
      TrackGuild(kScreen, "click_change_apply_method");
      EditGuildRule();
    });
    applicantsButton.OnClick(ShowGuildApplicants);
    guestsButton.OnClick(ShowGuildGuests);
    aboutButton.OnClick([] {
      TrackGuild(kScreen, "click_introduction");
      DialogTool::CreateAlertDialog(
          {.title = I18N::Text("guild_about"), .message = AboutGuild(Guild::Instance().Detail.Now)})
          ->ShowWithOKSE();
    });
    FollowGuild(this, [this](const GuildDetail& now) { Follow(now); });
  }

  void Follow(const GuildDetail& now) {
    const int rights = Rights(Guild::Duty());
    SetTitle(NameAsWritten(now.info.name));
    lamps->Show(std::max(now.info.level, 1));
    bar.SetAmount(float(now.points) / float(std::max(now.next_level, 1)));
    count = std::to_string(now.info.members) + "/" + std::to_string(now.info.most);
    rule = "";
    if (now.info.rule && Guild::HasRules()) {
      const bool free = now.info.rule->permission == GuildRule::Free;
      rule = I18N::Text(free ? "vs_clan_permission_free_short" : "vs_clan_permission_apply_short") + "  \u00B7  " +
             I18N::TextWithArgs("guild_from_rank", {RankText(std::max(now.info.rule->least, Ranks::Bronze))});
    }
    nameButton.SetActive(rights & Right::EditName);
    ruleButton.SetActive(rights & Right::EditRule && Guild::HasRules());
    applicantsButton.SetActive(rights & Right::AnswerApplicants);
    guestsButton.SetActive(rights & Right::InviteMembers);
    applicantsButton.Find("waits").SetActive(now.applicants > 0);
    shown_.clear();
    for (const GuildMember* member : RoomsFirst(now)) shown_.push_back(*member);
    order_.Keep(shown_, &GuildMember::Key);
    members.Reload(1 - members.Position());
  }

  void Fill(PlayerRow& row, const GuildMember& member) {
    const auto deeds = DeedsFor(member, Guild::Instance().Detail.Now);
    std::vector<PlayerRow::Action> actions;
    if (!deeds.empty())
      actions = {{"",
                  [=]() -> Task<> {
                    auto* dialog = DialogManager::GetDialog<MemberDialog>();
                    dialog->Fill(member, deeds);
                    dialog->ShowWithOKSE();
                    return {};
                  },
                  "DrawnDots"}};
    ShowMember(row, member, std::move(actions));
  }

  List members = ui("members");
  LampString* lamps = Open<LampString>(ui("level"));
  Image bar = ui("bar");
  Text count = ui("count"), rule = ui("rule");
  Button nameButton = ui("nameButton"), ruleButton = ui("ruleButton"), applicantsButton = ui("applicantsButton");
  Button guestsButton = ui("guestsButton"), aboutButton = ui("aboutButton");
  std::vector<GuildMember> shown_;
  ShownOrder order_;
};

}  // namespace

void ShowGuildDuties() { DialogManager::GetDialog<GuildDutiesDialog>()->ShowWithOKSE(); }

}  // namespace game
