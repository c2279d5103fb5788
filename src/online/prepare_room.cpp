// Where players agree on a battle: the host begins, the others say when they are ready. What a mode adds is its RoomPanel.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "foundation/toast.h"
#include "online/seats.h"
#include "online/waiting.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "shell/places.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class PrepareRoom : public View {
  const Ref<Room> room = Rooms::Instance().Current();
  const RoomPanel* const panel = room ? RoomPanel::Find(room->row.app) : nullptr;
  Text hint = ui("hint");
  Button leave = ui("leave"), go = ui("go");
  Seats* const seats = Open<Seats>(ui("seats"));
  bool asking = false;     // an answer is awaited
  bool was_ready = false;  // before he looked away

  Task<> Start() override {
    if (!room) co_return;
    SoundManager::Instance().PlayBGM();
    Track("enter");
    OpenAddOns(AddOn::Prepare, ui("addOns"));
    if (panel && panel->behind) Guarded([&] { panel->behind(ui("season"), false); });
    if (panel && panel->prepare) Guarded([&] { panel->prepare(object, *room); });  // the room works without it
    if (!room) co_return;                                                          // the mode has closed meanwhile
    GiveRoom(object);
    room->Players.Subscribe(this, [this](const auto&) { Refresh(); });
    NotificationCenter::ShowEmojiMulti.Subscribe(this,
                                                 [this](const EmoticonInfoModel& emoticon, const std::string& by) {
                                                   if (const PlayerCard* card = seats->Of(by)) card->Say(emoticon);
                                                 });
    leave.OnClick([this] { AskToLeave(); });
    go.OnClick([this] { Go(); });
    TellOfBreaks(*this, *room);
  }

  void Track(const char* label, const Json::Object& extra = {}) const {
    Tracker::Send(std::string("v2_battle_mode_") + (panel ? panel->page : room->row.refer), label, extra);
  }
  std::string Home() const {  // as traces call the way out of each mode's rooms
    switch (room ? room->row.play : PlayMode::PrivateRoom) {
      case PlayMode::BossFight: return "boss_fight_home";
      case PlayMode::WorldBoss: return "world_boss_home";
      case PlayMode::TeamVS: return "multiplayer_battle_home";
      default: return "private_room";
    }
  }
  bool Stays() const { return room && !room->match && room->Me(); }  // else the screen is about to change
  bool Hosts() const { return room->Me() && room->Me()->host; }
  bool Ready() const { return room->Me() && room->Me()->status == RoomPlayer::Ready; }

  void Refresh() {
    if (!Stays()) return;
    seats->Show(*room);
    const bool takes_back = !Hosts() && Ready();
    go.SetCaption(I18N::Text(Hosts() ? "vs_start" : takes_back ? "vs_cancel_ready" : "vs_get_ready"));
    go.SetClickable(!asking && (!Hosts() || CanStart(*room)));
    go.SetGraphicColor(StyleColor(takes_back ? "pressed" : "accent"));
    Text(go.FindBelow("caption")).SetColor(StyleColor(takes_back ? "ink" : "on_accent"));
    hint = Hosts() ? WaitLine(*room) : takes_back ? I18N::Text("vs_waiting_host") : "";
  }

  Task<> Go() {
    if (!Stays()) co_return;
    const bool hosts = Hosts(), ready = Ready();
    if (hosts) Track("host_click_start", {{"room_id", room->id}, {"battle_id", GameRoom::Now.battle}});
    else Track(ready ? "guest_click_cancel_ready" : "guest_click_get_ready");
    asking = true;
    Refresh();
    std::string fault;
    try {
      co_await Within(Room::kAnswers,
                      hosts ? room->Start() : room->SetStatus(ready ? RoomPlayer::Preparing : RoomPlayer::Ready));
    } catch (const TimeoutError&) {
      const std::string silent = I18N::Text("vs_internet_error");
      if (!hosts) fault = silent;
      else if (Stays()) ToastManager::Show(silent);  // a slow start may still come
    } catch (const std::exception&) {
      const std::string ours = I18N::Text(hosts ? TextKey("vs_start_game_fail") : TextKey("vs_internet_error"));
      fault = DialogTool::WordsOf(std::current_exception(), ours);
    }
    if (!Stays()) co_return;
    asking = false;
    Refresh();
    if (!fault.empty()) room->Complain(fault);
  }

  // A host takes the room with him. A guest who is ready stays until he says otherwise.
  void AskToLeave() {
    if (!Stays()) return;
    const bool hosts = Hosts();
    Track(hosts ? "host_click_exit_room" : "guest_click_exit_room");
    if (!hosts && Ready()) return ToastManager::Show(I18N::Text("vs_cannot_exit_room"));
    const bool dissolves = hosts && room->Rival();
    DialogTool::CreateAlertDialog({.title = dissolves ? I18N::Text("vs_exit_room") : "",
                                   .message = I18N::Text(dissolves ? "vs_ask_dismiss_room" : "vs_ask_exit_room"),
                                   .doneText = I18N::Text("vs_exit_room"),
                                   .doneAction =
                                       [this, hosts] {
                                         Tracker::Send("v2_battle_mode_" + Home(),
                                                       hosts ? "host_exit_room_success" : "guest_exit_room_success");
                                         Rooms::Instance().BackToTab();
                                       },
                                   .showCancel = true})
        ->Show();
  }

  // Nobody waits for a guest who is away. Where several wait, he is ready again when he comes back.
  void Paused(bool paused) override {
    if (!room || !room->Me() || Hosts()) return;
    if (paused && Ready()) {
      was_ready = !room->row.one_on_one;
      room->SetStatus(RoomPlayer::Preparing);
    } else if (!paused && std::exchange(was_ready, false)) room->SetStatus(RoomPlayer::Ready);
  }
};
const SceneType<PrepareRoom> kPrepareRoom;

}  // namespace
}  // namespace game
