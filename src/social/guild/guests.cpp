// From inside a room: members of the guild, to be invited into it.

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "online/seats.h"
#include "shell/places.h"
#include "social/friends/friends.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

class GuildGamesDialog : public BaseDialog {
  void Created() override {
    Friends::Instance().invited.clear();
    list.Rows<PlayerRow>(
        kMemberHeight, [this] { return shown_.size(); }, [this](PlayerRow& row, int i) { Fill(row, shown_[i]); });
    refreshButton.SetTask([this] { return Renew(); });
    watch_ = Guild::Instance().Detail.Watch();
    Guild::Instance().Detail.Now.Subscribe(this, [this](const GuildDetail& now) {
      shown_.clear();
      for (const GuildMember* member : FreeFirst(now)) shown_.push_back(*member);
      order_.Keep(shown_, &GuildMember::Key);
      count = I18N::TextWithArgs("vs_clan_main_members",
                                 {std::to_string(now.info.members) + "/" + std::to_string(now.info.most)});
      list.Reload(1 - list.Position());
      nobody.SetActive(shown_.empty() && now.Type != 0);  // not before they have come
    });
    Guild::Instance().Detail.Refused.Subscribe(this, [this] { Dismiss(); });
    Renew();
  }
  Task<> Renew() {
    order_.Forget();
    co_await Guild::Instance().Detail.Refresh();
  }
  void Fill(PlayerRow& row, const GuildMember& member) {
    std::vector<PlayerRow::Action> actions;
    if (Friends::Instance().invited.contains(member.Key())) actions = {{I18N::Text("have_invited_friend")}};
    else if (!member.room && member.player.GameState == GameState::Idle)
      actions = {{I18N::Text("friend_invite_game"), [=, this] { return Invite(member.player); }}};
    ShowMember(row, member, std::move(actions));
  }

  Task<> Invite(PlayerInfoModel player) {
    const Room* room = Rooms::Instance().Current();
    if (const auto* panel = room ? RoomPanel::Find(room->row.app) : nullptr)
      TrackGuild(panel->page, "invite_clan_sent");
    co_await Friends::Instance().Invite(std::move(player), ReferType::Guild);
    list.Refresh();
  }

  List list = ui("list");
  Object nobody = ui("nobody");
  Text count = ui("count");
  Button refreshButton = ui("refreshButton");
  std::vector<GuildMember> shown_;
  ShownOrder order_;
  Scope watch_;
};

void Show() { DialogManager::GetDialog<GuildGamesDialog>()->ShowWithOKSE(); }
const Install kInvite([] { Rooms::InviteGuild = Show; });
const AddOn kButton(AddOn::Prepare, 30, [](Object row) {
  const Button button(MakeLayout("GuildButton", row));
  button.Find("SignName").SetActive(false);  // the others in this row have none
  AppState::Guild.Subscribe(button.part(), [=](const auto& mine) { button.SetActive(mine != nullptr); });
  button.OnClick(Show);
});

}  // namespace
}  // namespace game
