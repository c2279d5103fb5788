// Where two players agree on a battle: the host says how hard the songs are and begins, the guest says when he is ready.

#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/toast.h"
#include "net/app_config_manager.h"
#include "online/player_spot.h"
#include "online/room.h"
#include "online/room_decor.h"
#include "online/seats.h"
#include "online/song_ranks.h"
#include "online/waiting.h"
#include "platform/run/within.h"
#include "platform/system/device.h"
#include "platform/tree/scene.h"
#include "shell/places.h"
#include "shell/widgets/players.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

struct Note {
  const char *text, *color;
};
Note NoteOf(const RoomPlayer& player) {
  if (player.online == RoomPlayer::Away) return {TextKey("vs_player_away"), "warn"};
  if (player.status == RoomPlayer::Editing) return {TextKey("vs_player_editing"), "quiet"};
  if (player.host) return {TextKey("bossfight_host"), "quiet"};
  return player.status == RoomPlayer::Ready ? Note{TextKey("vs_online_ready"), "good"}
                                            : Note{TextKey("vs_online_not_ready"), "quiet"};
}

void Track(const char* label) { Tracker::Send("v2_battle_mode_private_room", label); }

class PrepareRoom : public View {
  const Ref<Room> room = Rooms::Instance().Current();
  Text code = ui("code"), hint = ui("hint"), songs = ui("songs");
  Button copy = ui("copy"), rank = ui("rank"), decorate = ui("decorate"), invite = ui("invite"), leave = ui("leave"),
         go = ui("go");
  RoomDecor* const decor = object.Add<RoomDecor>();
  PlayerSpot *host = Open<PlayerSpot>(ui("host")), *guest = Open<PlayerSpot>(ui("guest"));
  Seats* seats = nullptr;
  Json kept;                // that the room has
  bool asking = false;      // an answer is awaited
  bool decorating = false;  // the host is

  Task<> Start() override {
    if (!room) co_return;
    Track("enter");
    code = room->id;
    guest->LookLeft();
    OpenAddOns(AddOn::Prepare, ui("addOns"));
    if (room->row.seats > 2) {
      for (const char* name : {"host", "guest"}) object.FindBelow(name).SetActive(false);
      seats = Open<Seats>(object.FindBelow("seats"));
    }
    room->Players.Subscribe(this, [this](const auto&) { Refresh(); });
    decor->SetPlaces(ui("decorBack"), ui("decorFront"), ui("decorEffect"));
    room->Told.Subscribe(this, [this](const Json& told) {
      songs = SongRankText(SongRank(*room));
      const Json& decors = told["decors"];  // who tries others on sees them until he keeps some
      if (!AppConfigManager::DecorEnable() || !decors.IsArray() || std::exchange(kept, decors) == decors) return;
      decor->Show(FromJson<std::vector<DecorModel>>(decors));
    });
    room->link->Received.Subscribe(this, [this](const Message& message) {
      if (message.type == WSMessageType::RoomDecorating) decorating = true;
      else if (message.type == WSMessageType::RoomDecorated) decorating = false;
      else return;
      Refresh();
    });
    NotificationCenter::ShowEmojiMulti.Subscribe(this,
                                                 [this](const EmoticonInfoModel& emoticon, const std::string& by) {
                                                   const bool mine = room->Me() && room->Me()->id == by;
                                                   (mine == Hosts() ? host : guest)->Say(emoticon);
                                                 });
    decorate.OnClick([this] { EditRoomDecor(*room, *decor); });
    copy.OnClick([this] {
      SetClipboard(room->id);
      ToastManager::Show(I18N::Text("vs_copied"));
    });
    rank.OnClick([this] {
      Track("host_click_change_songs");
      ChooseSongRank(*room);
    });
    invite.OnClick([] {
      Track("click_invite_friend");
      Rooms::InviteFriends();
    });
    leave.OnClick([this] { AskToLeave(); });
    go.OnClick([this] { Go(); });
    room->link->State.Subscribe(this, [this](LinkState state) {
      if (state == LinkState::Reopening) WaitForLine();
    });
  }

  bool Stays() const { return room && room->Me(); }  // else the screen is about to change
  bool Hosts() const { return room->Me() && room->Me()->host; }

  void Refresh() {
    const RoomPlayer *me = room->Me(), *rival = room->Rival();
    if (!me) return;
    if (seats) {
      seats->Show(*room);
      rank.SetActive(false), decorate.SetActive(false), invite.SetActive(false);
      go.SetCaption(I18N::Text(me->host                          ? "vs_start"
                               : me->status == RoomPlayer::Ready ? "vs_cancel_ready"
                                                                 : "vs_get_ready"));
      go.SetClickable(!asking && (!me->host || CanStart(*room)));
      hint = me->host ? WaitLine(*room) : "";
      return;
    }
    const RoomPlayer *left = me->host ? me : rival, *right = me->host ? rival : me;
    host->Show(left, left == me);
    guest->Show(right, right == me);
    for (const auto& [spot, player] : {std::pair(host, left), std::pair(guest, right)}) {
      const Note note = player ? NoteOf(*player) : Note{TextKey("vs_online_awaits"), "quiet"};
      spot->SetNote(I18N::Text(note.text), note.color);
    }
    if (decorating && !me->host) host->SetNote(I18N::Text("vs_room_host_adjusting_decor"), "quiet");
    invite.SetActive(me->host && !rival);
    rank.SetActive(me->host);
    decorate.SetActive(me->host && AppConfigManager::DecorEnable());
    const bool rival_ready = rival && rival->status == RoomPlayer::Ready, ready = me->status == RoomPlayer::Ready;
    const char* guests = ready ? TextKey("vs_cancel_ready") : TextKey("vs_get_ready");
    go.SetCaption(I18N::Text(me->host ? "vs_start" : guests));
    go.SetClickable(!asking && (me->host ? rival_ready : rival != nullptr));
    const bool takes_back = !me->host && ready;
    go.SetGraphicColor(StyleColor(takes_back ? "pressed" : "accent"));
    Text(go.FindBelow("caption")).SetColor(StyleColor(takes_back ? "ink" : "on_accent"));
    hint = takes_back ? I18N::Text("vs_waiting_host") : "";
    if (me->host) hint = LineFor(rival);
  }

  static std::string LineFor(const RoomPlayer* rival) {
    if (!rival) return I18N::Text("vs_online_wating_another_player");
    if (rival->status == RoomPlayer::Ready) return "";
    return I18N::TextWithArgs("vs_online_waiting_ready", {NameOf(rival->user)});
  }

  Task<> Go() {
    if (!Stays()) co_return;
    const bool hosts = Hosts(), ready = room->Me()->status == RoomPlayer::Ready;
    const char* guests = ready ? "guest_click_cancel_ready" : "guest_click_get_ready";
    Track(hosts ? "host_click_start" : guests);
    asking = true;
    Refresh();
    const char* fault = nullptr;
    try {
      co_await Within(Room::kAnswers,
                      hosts ? room->Start() : room->SetStatus(ready ? RoomPlayer::Preparing : RoomPlayer::Ready));
    } catch (const std::exception&) {
      fault = hosts ? TextKey("vs_start_game_fail") : TextKey("vs_internet_error");
    }
    asking = false;
    Refresh();
    if (fault) Prompt::Alert(I18N::Text(fault));
  }

  // A host takes the room with him. A guest who is ready stays until he says otherwise.
  void AskToLeave() {
    if (!Stays()) return;
    Track(Hosts() ? "host_click_exit_room" : "guest_click_exit_room");
    if (!Hosts() && room->Me()->status == RoomPlayer::Ready)
      return ToastManager::Show(I18N::Text("vs_cannot_exit_room"));
    const bool dissolves = Hosts() && room->Rival();
    DialogTool::CreateAlertDialog({.title = dissolves ? I18N::Text("vs_exit_room") : "",
                                   .message = I18N::Text(dissolves ? "vs_ask_dismiss_room" : "vs_ask_exit_room"),
                                   .doneText = I18N::Text("vs_exit_room"),
                                   .doneAction =
                                       [hosts = Hosts()](BaseDialog& dialog) {
                                         dialog.DismissWithOKSE();
                                         Track(hosts ? "host_exit_room_success" : "guest_exit_room_success");
                                         Rooms::Instance().BackToTab();
                                       },
                                   .showCancel = true})
        ->Show();
  }

  // Most breaks are over before anyone sees them.
  Task<> WaitForLine() {
    const Ref<Link> link = room->link.get();
    const auto back = [link] { return !link || link->State == LinkState::Available; };
    co_await UnscaledDelay(700);
    if (back()) co_return;
    const Scope waiting = ShowWaiting(I18N::Text("vs_waiting_reconnect"), [] { Rooms::Instance().BackToTab(); });
    co_await Until(back);
  }

  // Nobody waits for a guest who is away.
  void Paused(bool paused) override {
    if (paused && room && room->Me() && !Hosts() && room->Me()->status == RoomPlayer::Ready)
      room->SetStatus(RoomPlayer::Preparing);
  }
};
const SceneType<PrepareRoom> kPrepareRoom;

}  // namespace
}  // namespace game
