// The guild's home: who is there, who sings where, and the way to join him.

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/text_line.h"
#include "online/room.h"
#include "platform/ui/controls.h"
#include "shell/user_profile_manager.h"
#include "social/friends/invitations.h"
#include "social/guild/rights.h"
#include "social/guild/screens.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

constexpr const char* kScreen = "clan_home";

std::string OwnPlayer() { return UserProfileManager::Instance().GetCurrentPlayerID().value_or(""); }

// The room in which a member is, as somebody who joins it asks for it.
std::optional<GameStartInfo> RoomOf(const GuildMember& member) {
  const ModeType* type = member.room ? ModeType::Find(member.room->mode) : nullptr;
  auto room = type && type->today ? type->today() : std::nullopt;
  if (room) room->asks.Set("guild_id", Guild::Id());
  if (room && member.room->side) room->asks.Set("faction", *member.room->side);
  return room;
}

bool MayJoin(const GuildMember& member) {  // a room without a token is closed, while all sing
  return member.Key() != OwnPlayer() && RoomOf(member) && !member.room->token.empty();
}

Task<> JoinMember(GuildMember member) {
  const auto room = RoomOf(member);
  if (!room) co_return;
  const bool teams = room->mode == AppLocation::TeamVS;
  const std::string name = teams ? "3V3" : ModeType::Find(room->mode)->make()->Row(*room).refer;
  TrackGuild(kScreen, "enter_" + (name == "guild_god_slaying" ? "boss_fight" : name) + "_game");
  co_await Rooms::Instance().Enter(*room, member.room->token);
}

class GuildDialog : public BaseDialog {
 public:
  Task<> Begin() {
    if (IsShowing()) co_return;
    TrackGuild(kScreen, "enter");
    int below = object.Order();  // what is there already has to be answered first
    for (const Object& other : DialogManager::DialogParent().Children()) below = std::min(below, other.Order() - 1);
    object.MakeCanvas(below);
    ShowWithOKSE();
    watch_ = Guild::Instance().Detail.Watch();
    co_await Renew();
  }

 private:
  void Created() override {
    members.Rows<PlayerRow>(
        kMemberHeight, [this] { return shown_.size(); }, [this](PlayerRow& row, int i) { Fill(row, shown_[i]); });
    editButton.OnClick([] {
      TrackGuild(kScreen, "click_edit_notice");
      EditGuildDescription();
    });
    refreshButton.SetTask([this] {
      TrackGuild(kScreen, "click_refresh_room_list");
      return Renew();
    });
    playButton.SetTask([this] { return JoinAny(); });
    newButton.SetTask([] {
      TrackGuild(kScreen, "click_create_game");
      return AskWhatToPlay({}, Guild::Id());
    });
    moreButton.OnClick([] {
      TrackGuild(kScreen, "click_more");
      ShowGuildDuties();
    });
    FollowGuild(this, [this](const GuildDetail& now) { Follow(now); });
  }

  Task<> Renew() {
    order_.Forget();
    co_await Guild::Instance().Detail.Refresh();
  }
  void Follow(const GuildDetail& now) {
    const int rights = Rights(Guild::Duty());
    SetTitle(NameAsWritten(now.info.name));
    lamps->Show(std::max(now.info.level, 1));
    count = I18N::TextWithArgs("vs_clan_main_members",
                               {std::to_string(now.info.members) + "/" + std::to_string(now.info.most)});
    description = AboutGuild(now);
    editButton.SetActive(rights & Right::EditDescription);
    moreButton.Find("waits").SetActive(now.applicants > 0 && rights & Right::AnswerApplicants);
    shown_.clear();
    for (const GuildMember* member : RoomsFirst(now)) shown_.push_back(*member);
    order_.Keep(shown_, &GuildMember::Key);
    members.Reload(1 - members.Position());
    if (now.info.level > 0) SeeLevel(now, rights & Right::SeeLevelUp && Guild::HasRules());
  }

  void Fill(PlayerRow& row, const GuildMember& member) {
    std::vector<PlayerRow::Action> actions;
    const bool self = member.Key() == OwnPlayer();
    if (MayJoin(member) && !member.room->Full())
      actions = {{I18N::Text("guild_join_game"), [=] { return JoinMember(member); }}};
    else if (!member.room && member.player.GameState == GameState::Idle && !self)
      actions = {{I18N::Text("friend_invite_game"), [=] {
                    TrackGuild(kScreen, "click_invite_and_create");
                    return AskWhatToPlay(member.player, Guild::Id());
                  }}};
    ShowMember(row, member, std::move(actions));
  }

  // The best room that has a seat, or else one that may get one.
  Task<> JoinAny() {
    TrackGuild(kScreen, "click_fast_enter_game");
    const Members members = RoomsFirst(Guild::Instance().Detail.Now);
    auto found = std::ranges::find_if(
        members, [](const GuildMember* member) { return MayJoin(*member) && !member->room->Full(); });
    if (found == members.end()) found = std::ranges::find_if(members, [](auto* member) { return MayJoin(*member); });
    if (found != members.end()) co_return co_await JoinMember(**found);
    if (!co_await DialogTool::Ask(
            {.message = I18N::Text("vs_clan_main_no_game_create_new"), .doneText = I18N::Text("guild_new_game")}))
      co_return;
    TrackGuild(kScreen, "no_game_click_create");
    co_await AskWhatToPlay({}, Guild::Id());
  }

  // A guild that is seen for the first time has not risen.
  void SeeLevel(const GuildDetail& now, bool tells) {
    GuildLevel& before = HintTagHelper::CurrentModel.guildLevel;
    const GuildLevel level{now.info.id, now.info.level, now.info.most, now.vice_leaders};
    if (tells && before.id == level.id && before != level) ShowGuildRise(before, level);
    before = level;
  }

  List members = ui("members");
  LampString* lamps = Open<LampString>(ui("level"));
  Text count = ui("count"), description = ui("description");
  Button editButton = ui("editButton"), refreshButton = ui("refreshButton"), playButton = ui("playButton");
  Button newButton = ui("newButton"), moreButton = ui("moreButton");
  std::vector<GuildMember> shown_;
  ShownOrder order_;
  Scope watch_;
};

}  // namespace

void ShowGuildHome() { DialogManager::GetDialog<GuildDialog>()->Begin(); }

}  // namespace game
