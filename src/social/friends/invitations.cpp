#include "social/friends/invitations.h"

#include <utility>

#include "battle/player_card.h"
#include "foundation/i18n.h"
#include "foundation/player_message_dialog.h"
#include "online/interruptions.h"
#include "online/room.h"
#include "shell/boot.h"
#include "shell/season.h"
#include "shell/widgets/players.h"
#include "social/friends/friends.h"
#include "social/friends/ignore.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

// --- the player invites ---

Task<> PlayWith(std::optional<PlayerInfoModel> guest, GameStartInfo room) {
  if (const auto settle = ModeType::Find(room.mode)->settle) {
    const auto settled = co_await settle(std::move(room));
    if (!settled) co_return;
    room = *settled;
  }
  const ReferType how = room.asks["guild_id"].IsNull() ? ReferType::Friend : ReferType::Guild;
  if (co_await Rooms::Instance().Enter(std::move(room)) && guest)
    co_await Friends::Instance().Invite(std::move(*guest), how);
}

std::string InLogs(const ModeType& type, const GameStartInfo& room) {
  if (room.mode == AppLocation::TeamVS) return "3v3";
  return room.mode == AppLocation::GuildGodSlaying ? "slay_god" : type.make()->Row(room).refer;
}

class PlayWithDialog : public BaseDialog {
 public:
  void Fill(const std::optional<PlayerInfoModel>& guest, const std::string& guild) {
    who.SetActive(guest.has_value());
    if (guest) ShowVisitor(who, *guest, StateLine(*guest));
    SetMessage(guest ? I18N::Text("play_with_about") : "");
    AppState::Guild.Subscribe(this, [=, this](const auto& mine) {
      if (!guild.empty() && (!mine || mine->GuildID != guild)) Dismiss();
    });
    bool first = true;
    for (const auto& [mode, type] : ModeType::All()) {
      auto room = type->today ? type->today() : std::nullopt;
      if (!room || (guild.empty() && !room->asks["guild_id"].IsNull())) continue;  // only guilds sing that
      if (!guild.empty()) room->asks.Set("guild_id", guild);
      const Button button(MakeLayout("PlayWithButton", ui("modes")));
      if (std::exchange(first, false)) {  // one button has the accent's colour
        button.SetGraphicColor(StyleColor("accent"));
        Text(button.Child(0)).SetColor(StyleColor("on_accent"));
      }
      std::string caption = BasePlayerMessageDialog::GetLocationStr(mode);
      const ModeRow& row = type->make()->Row(*room);
      const int least = row.to_start ? row.to_start() : 0;
      if (least > 2) caption += "  \u00B7  " + std::to_string(least) + "+";
      button.SetCaption(caption);
      button.OnClick([=] {
        Tracker::Send(guild.empty() ? "v2_battle_mode_friend_manage" : "v2_battle_mode_clan_home",
                      "create_game_click_" + InLogs(*type, *room));
        PlayWith(guest, *room);
      });
    }
  }

 private:
  Object who = ui("who");
};

// --- the player is invited ---

struct GameInvitation {  // message 951
  std::optional<ReferType> refer;
  PlayerInfoModel player;
  AppLocation mode{};
  GameLocation step = GameLocation::Prepare;
  std::string token;
  std::optional<GuildPlayerIntroModel> guild;
  platform::Json told;  // all of it, for the mode
  void Json(JsonFields& f) {
    f("refer_type", refer)("player", player)("app_location", mode)("game_location", step)("token", token);
    f("guild", guild);
  }
};

// None: nobody is invited there, or it isn't said what is played.
std::optional<GameStartInfo> StartOf(const GameInvitation& invitation) {
  const ModeType* type = ModeType::Find(invitation.mode);
  if (!type || !FactsOf(invitation.mode).room) return {};
  GameStartInfo info{.mode = invitation.mode, .by = GameStartInfo::Way::Room};
  if (type->asks) info.asks = invitation.told[type->asks];
  if (!info.asks.IsObject()) return {};
  if (invitation.guild) info.asks.Set("guild_id", invitation.guild->GuildID);
  return info;
}

Task<> Reply(GameInvitation to, FriendReply reply) {
  Json payload = Json::Object{{"player_id", to.player.PlayerID()},
                              {"app_location", platform::WriteJson(AppState::App.Get())},
                              {"game_location", platform::WriteJson(AppState::Game.Get())},
                              {"refer_type", static_cast<int>(to.refer.value_or(ReferType::Friend))},
                              {"reply", static_cast<int>(reply)},
                              {"token", to.token}};
  if (to.guild) payload.Set("guild_id", to.guild->GuildID);
  try {
    co_await Home().Ask(WSMessageType::FriendSendGameInviteReply, std::move(payload));
  } catch (const std::exception&) {  // he will see who comes
  }
}

// It leaves the dialog and the screen behind.
Task<> Follow(GameInvitation invitation) {
  const bool had_room = Rooms::Instance().Current();
  Reply(invitation, FriendReply::Accept);
  const bool joined = co_await Rooms::Instance().Enter(*StartOf(invitation), invitation.token);
  if (!joined && had_room) Rooms::Instance().BackToTab();
}

class GameInviteDialog : public BasePlayerMessageDialog {
 public:
  void Fill(const GameInvitation& invitation) {
    invitation_ = invitation;
    Track("show");
    const Json side = StartOf(invitation)->asks["faction"];
    ShowVisitor(who, invitation.player,
                NameOfRoom(invitation.mode, side.IsNull() ? std::nullopt : std::optional(int(side.Int()))));
  }

 private:
  void Created() override {
    more.SetTask([this] { return Ignore(); });
  }
  void Track(const char* label) const {
    Tracker::Send(invitation_.guild ? "v2_home_game_clan_invitation" : "v2_home_game_invitation", label);
  }
  Task<> Ignore() {
    if (!co_await AskToIgnore(invitation_.player, {IgnoreType::GameInvite, invitation_.guild.has_value()})) co_return;
    if (invitation_.guild) OnCancel();  // who ignores a friend doesn't answer him
    DismissWithOKSE();
  }
  void OnCancel() override {
    Track("decline");
    Reply(invitation_, FriendReply::Reject);
  }
  Task<> OnApply() override {
    Track("accept");
    const Task<> followed = Follow(invitation_);
    DismissWithOKSE();
    return {};
  }

  Object who = ui("who");
  Button more = ui("more");
  GameInvitation invitation_;
};

// Also in rooms, between two songs.
bool MayInvite() {
  const bool at_rest = AtATab() || FactsOf(AppState::App).room;
  return at_rest && !Sings() && MayInterrupt();
}

bool IsInRoom(const PlayerInfoModel& player) {  // with the player, and no record of him
  const Room* room = Rooms::Instance().Current();
  return room && std::ranges::any_of(room->Players.Get(), [&](const RoomPlayer& other) {
           return other.id == player.PlayerID() && other.live && other.online != RoomPlayer::Left;
         });
}

// One after another, so that none slips under the finger. Whoever has followed one hears no more of the others, nor of one
// whose sender has come himself.
class Invitations : public Singleton<Invitations> {
 public:
  Invitations() {
    Home().On<Json>(WSMessageType::FriendReceiveGameInvite, this, [this](const Json& told) {
      auto invitation = FromJson<GameInvitation>(told);
      invitation.told = told;
      if (!MayInvite() || !StartOf(invitation)) return;
      std::erase_if(waiting_, [&](const GameInvitation& other) {
        return other.player.PlayerID() == invitation.player.PlayerID();
      });
      waiting_.push_back(std::move(invitation));
      if (shows_.Ended()) shows_ = Show();
    });
    Rooms::Instance().Entered.Subscribe(this, [this](const GameStartInfo&) { waiting_.clear(); });
  }

 private:
  Task<> Show() {
    while (!waiting_.empty() && MayInvite()) {
      const GameInvitation next = waiting_.front();
      waiting_.erase(waiting_.begin());
      if (IsIgnored(IgnoreType::GameInvite, next.player.PlayerID()) || IsInRoom(next.player)) continue;
      const Ref<GameInviteDialog> dialog = DialogManager::GetDialog<GameInviteDialog>();
      dialog->Fill(next);
      dialog->Show();
      co_await Until([&] { return !dialog || !dialog->IsShowing() || IsInRoom(next.player); });
      if (dialog) dialog->Dismiss();
      co_await Delay(kPause);
    }
    waiting_.clear();
  }

  static constexpr double kPause = 1000;  // ms
  std::vector<GameInvitation> waiting_;
  Task<> shows_;
};
const BeginsWithPlayer<Invitations> kListen;

}  // namespace

std::string NameOfRoom(AppLocation mode, std::optional<int> side) {
  const ModeType* type = ModeType::Find(mode);
  const std::string name = BasePlayerMessageDialog::GetLocationStr(mode);
  return side && type && type->side ? name + "  " + type->side(*side) : name;
}

Task<> AskWhatToPlay(std::optional<PlayerInfoModel> guest, std::string guild) {
  if (guild.empty()) Tracker::Send("v2_battle_mode_friend_manage", "click_invite_and_create");
  {
    const Scope mask = Prompt::LoadingMask();
    try {
      co_await Seasons::Fetch();  // other modes may be open by now
    } catch (const std::exception&) {}
  }
  auto* dialog = DialogManager::GetDialog<PlayWithDialog>();
  dialog->Fill(guest, guild);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
}

}  // namespace game
