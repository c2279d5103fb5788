// Two players face each other while their battle loads.

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "online/player_spot.h"
#include "online/room.h"
#include "online/seats.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kLoadLimit = 32'000, kWayOut = 32'000;  // ms

class LoadingRoom : public View {
  const Ref<Room> room = Rooms::Instance().Current();
  Text title = ui("title"), artist = ui("artist"), state = ui("state");
  Image cover = ui("cover"), left_bar = ui("leftBar"), right_bar = ui("rightBar");
  Button back = ui("leave");
  Seats* seats = nullptr;
  PlayerSpot *left = Open<PlayerSpot>(ui("left")), *right = Open<PlayerSpot>(ui("right"));

  bool OnRight() const { return room->match->Self().side != PlayType::Boss; }
  const Image& OwnBar() const { return OnRight() ? right_bar : left_bar; }
  const Image& RivalBar() const { return OnRight() ? left_bar : right_bar; }

  Task<> Start() override {
    back.SetActive(false);
    co_await Until([this] { return !room || room->match; });  // the server may still be looking for others
    if (!room) co_return;
    if (room->row.seats > 2) {
      for (const char* name : {"left", "right", "versus", "leftTrack", "rightTrack"})
        object.FindBelow(name).SetActive(false);
      seats = Open<Seats>(object.FindBelow("seats"));
    } else ComeIn();
    NotificationCenter::StopBGMIfNeeded();
    const StageMetaModel& song = room->match->stage;
    title = song.Title;
    artist = song.Artist;
    Pictures::Show(cover, song.Cover);
    right->LookLeft();
    room->Players.Subscribe(this, [this](const auto&) { Refresh(); });
    back.OnClick([this] { room->GoBack(); });
    co_await Run();
  }

  void Frame() override {
    if (room && room->match && !seats) OwnBar().SetAmount(room->match->Self().loaded);
  }

  void Refresh() {
    if (!room->match) return;
    if (seats) return seats->Show(*room);
    const RoomPlayer *me = room->Me(), *rival = room->Rival();
    (OnRight() ? right : left)->Show(me, true);
    (OnRight() ? left : right)->Show(rival, false);
    RivalBar().SetAmount(rival ? float(rival->percent) / 100 : 0);
  }

  // From both sides, until they face each other.
  void ComeIn() const {
    constexpr double kHidden = 0.3;  // s, behind the transition
    for (const PlayerSpot* spot : {left, right}) {
      const Vec2 place = spot->object.Position();
      spot->object.SetPosition({3 * place.x, place.y});
      MoveTo(spot->object, place, 0.5, Ease::OutCubic).After(kHidden);
    }
    const Object versus = ui("versus");
    versus.SetScale(0);
    ScaleTo(versus, 1.3f, 0.15).Next(ScaleTo(versus, 1, 0.15)).After(kHidden + 0.5);
  }

  Task<> Run() {
    std::string why;
    try {
      const Task<> loading = room->Load();
      co_await UntilWithin(kLoadLimit, [&] { return loading.Ended(); });
      co_await loading;
    } catch (const TimeoutError&) {
      why = TextKey("vs_return_by_load_timeout");
    } catch (const std::exception& error) {
      Tracker::Send("online_vs_private_room", "load_asset_fail", {{"exceptionMsg", error.what()}});
      why = TextKey("vs_return_by_load_fail");
    }
    if (!why.empty()) {
      room->GoBack(I18N::Text(why));
      co_return;
    }
    state = I18N::Text("vs_waiting_others");
    const double waits = UnscaledRunningTime();
    co_await Until([&] {
      back.SetActive(UnscaledRunningTime() - waits > kWayOut / 1000);
      return !room || (room->match && room->match->start);
    });
    if (!room) co_return;  // it has ended, and said why
    back.SetActive(false);
    if (room->row.one_on_one && room->match->clock() > *room->match->start)
      co_return Rooms::Instance().BackToTab(I18N::Text("vs_return_by_load_fail"));
    room->Place = GameLocation::PlayRoom;
  }
};
const SceneType<LoadingRoom> kLoadingRoom;

}  // namespace
}  // namespace game
