// What a private room has beside its seats: the code that others type, how hard the songs are, and what stands around
// the players.

#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "net/app_config_manager.h"
#include "online/room_decor.h"
#include "online/seats.h"
#include "online/song_ranks.h"
#include "platform/system/device.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class RoomCode : public View {
 public:
  void Show(const std::string& id) {
    code = id;
    copy.OnClick([id] {
      SetClipboard(id);
      ToastManager::Show(I18N::Text("vs_copied"));
    });
  }

 private:
  Text code = ui("code");
  Button copy = ui("copy");
};

class RoomSongs : public View {
 public:
  void Follow(Room& of, Object screen) {
    room = &of;
    decor->SetPlaces(screen.FindBelow("behind"), screen.FindBelow("before"), screen.FindBelow("effect"));
    room->Players.Subscribe(this, [this](const auto&) {
      const bool hosts = room->Me() && room->Me()->host;
      rank.SetActive(hosts);
      decorate.SetActive(hosts && AppConfigManager::DecorEnable());
    });
    room->Told.Subscribe(this, [this](const Json& told) {
      songs = SongRankText(SongRank(*room));
      const Json& decors = told["decors"];  // who tries others on sees them until he keeps some
      if (!AppConfigManager::DecorEnable() || !decors.IsArray() || std::exchange(kept, decors) == decors) return;
      decor->Show(FromJson<std::vector<DecorModel>>(decors));
    });
    room->link->Received.Subscribe(this, [this](const Message& message) {
      const bool begins = message.type == WSMessageType::RoomDecorating;
      if (begins || message.type == WSMessageType::RoomDecorated) decorating.SetActive(begins && !rank.Active());
    });
    rank.OnClick([this] {
      Tracker::Send("v2_battle_mode_private_room", "host_click_change_songs");
      ChooseSongRank(*room);
    });
    decorate.OnClick([this] { EditRoomDecor(room, decor); });
  }

 private:
  Ref<Room> room;
  RoomDecor* const decor = object.Add<RoomDecor>();
  Text songs = ui("songs"), decorating = ui("decorating");
  Button rank = ui("rank"), decorate = ui("decorate");
  Json kept;  // that the room has
};

const RoomPanel kPrivate{AppLocation::VSPrivateRoom, "private_room", [](Object screen, Room& room) {
                           Open<RoomCode>(screen.FindBelow("above"))->Show(room.id);
                           Open<RoomSongs>(screen.FindBelow("below"))->Follow(room, screen);
                         }};

}  // namespace
}  // namespace game
