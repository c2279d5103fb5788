// From the host's start to the first beat: the search for others, then everybody's files. What a mode adds is its RoomPanel.

#include <algorithm>
#include <cstdio>

#include "battle/load.h"
#include "battle/match.h"
#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "online/god_call.h"
#include "online/seats.h"
#include "online/waiting.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "shell/widgets/difficulty.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kLoadLimit = 32'000, kWayOut = 32'000;  // ms
constexpr int kLimit = 120;                              // s, for all of it where more than two sing
constexpr double kAsksAgain = 300;                       // ms
constexpr double kLook = 1800;                           // ms, to see who it is

class LoadingRoom : public View {
  const Ref<Room> room = Rooms::Instance().Current();
  Text title = ui("title"), artist = ui("artist"), state = ui("state"), relics = ui("relics");
  Image cover = ui("cover");
  Object song = ui("song"), versus = ui("versus");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  Button back = ui("leave");
  Seats* const seats = Open<Seats>(ui("seats"));
  size_t singers = 0;  // among whom the god is who shows
  const Task<> limit = EndInTime();

  Task<> EndInTime() {
    if (!room || room->row.one_on_one) co_return;
    const bool boss = room->row.play == PlayMode::BossFight;  // also where a god is one
    const std::string path = boss ? "bossfight/" : room->row.path;
    const std::string key = path.substr(0, path.size() - 1) + "_load_duration";
    co_await Delay(1000 * static_cast<double>(AppConfigManager::TryGetLongValue(key, kLimit)));
    if (room) room->GoBack(I18N::Text("vs_return_by_load_timeout"));
  }

  Task<> Start() override {
    if (!room) co_return;  // it has ended on the way here
    SoundManager::Instance().PlayInstead("search", SettingItem::Effect);
    song.SetActive(false);
    versus.SetActive(false);
    object.FindBelow(room->row.seats == 2 ? "halves" : "rows").SetActive(true);
    const RoomPanel* panel = RoomPanel::Find(room->row.app);
    if (!room->match) PaintBehind();
    if (panel && panel->searching && !room->match) Guarded([&] { panel->searching(object, *room); });
    GiveRoom(object);
    const bool may_cancel = !room->row.to_start && !room->match;
    if (!may_cancel) TellOfBreaks(*this, *room);
    room->Players.Subscribe(this, [this](const auto&) {
      ShowGod();
      seats->Show(*room);
    });
    co_await AwaitMatch();
    if (!room) co_return;
    if (may_cancel) TellOfBreaks(*this, *room);
    ShowMatch();
    if (!room->match->start) co_await Delay(kLook);
    if (room && room->match) co_await Load();
  }

  // Nobody has a side before it is known who sings.
  void PaintBehind() {
    const RoomPanel* panel = RoomPanel::Find(room->row.app);
    const Object season = ui("season");
    season.DestroyChildren();
    if (panel && panel->behind) Guarded([&] { panel->behind(season, bool(room->match)); });
  }

  void ShowGod() {  // who may come while the others load
    const size_t now = room->match ? room->match->fighters.size() : 0;
    if (now == 0 || std::exchange(singers, now) == now) return;
    const Object place = object.FindBelow("below");
    place.DestroyChildren();
    ShowGodCall(place, *room);
    GiveRoom(object);
  }

  // The server looks for others. Whoever began the search may end it.
  Task<> AwaitMatch() {
    const bool searches = !room->row.to_start;  // there is no room to go back to
    back.SetActive(searches || (room->Me() && room->Me()->host));
    back.SetCaption(I18N::Text("cancel"));
    back.SetTask([this] { return Cancel(); });
    const auto called = room->info.begins["relics"].Int();
    relics.SetActive(called > 0);
    relics = I18N::TextWithArgs("using_relic_to_summon", {std::to_string(called)});
    while (room && !room->match) {
      const auto seconds = static_cast<int>(std::max<int64_t>(room->link->Now() - room->searching_since, 0) / 1000);
      char text[16];
      std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
      state = I18N::Text("vs_searching_others") + "   " + text;
      co_await NextFrame();
    }
    back.SetActive(false);
    relics.SetActive(false);
    state = "";
  }
  // The answer leads back. It is no while the server has not begun to search, or once it has found a match.
  Task<> Cancel() {
    const double limit = UnscaledRunningTime() + Room::kAnswers / 1000;
    while (room && room->Place == GameLocation::Match && UnscaledRunningTime() < limit) {
      try {
        co_await Within(Room::kAnswers, room->Ask(WSMessageType::RoomMatchCancel));
      } catch (const std::exception&) {
        // Once more.
      }
      co_await UnscaledDelay(kAsksAgain);
    }
    if (room && !room->match && !room->row.to_start) room->GoBack();  // a search is left without an answer, too
  }

  void ShowMatch() {
    const StageMetaModel& stage = room->match->stage;
    title = stage.Title;
    artist = stage.Artist;
    difficulty->Refresh(stage.CurrentDifficulty());
    Pictures::Show(cover, stage.Cover);
    song.SetActive(true);
    PaintBehind();
    const RoomPanel* panel = RoomPanel::Find(room->row.app);
    object.FindBelow("above").DestroyChildren();
    if (panel && panel->loading) Guarded([&] { panel->loading(object, *room); });
    ShowGod();
    GiveRoom(object);
    seats->Show(*room);
    seats->ComeIn();
    versus.SetActive(room->row.seats == 2);
    versus.SetScale(0);
    ScaleTo(versus, 1.3f, 0.15).Next(ScaleTo(versus, 1, 0.15)).After(0.8);
    back.SetCaption(I18N::Text("vs_back_to_room"));
    back.SetClick([this] {
      if (room) room->GoBack();
    });
  }

  void Trace(std::exception_ptr error) const {
    const std::string text = ExceptionHelper::ToTruncatedLogString(error);
    if (!room || !room->match) return;
    if (room->row.one_on_one)
      return Tracker::Send("online_vs_private_room", "load_asset_fail",
                           {{"exception_type", text.substr(0, text.find(": "))}, {"exceptionMsg", text}});
    const int percent = static_cast<int>(100 * room->match->Self().loaded);
    Tracker::Send(room->row.refer, "loading", {{"progress", percent}, {"exception", text}});
  }

  bool MoreCome() const {
    return room && room->match &&
           std::ranges::find(room->match->fighters, nullptr, &Fighter::team) != room->match->fighters.end();
  }

  Task<> Load() {
    std::string why;
    Json fault;
    try {
      const Task<> others = PretendToLoad(room->match);
      const Task<> loading = room->Load();
      if (room->row.one_on_one) co_await UntilWithin(kLoadLimit, [&] { return loading.Ended(); });
      co_await loading;
    } catch (const TimeoutError&) {
      why = TextKey("vs_return_by_load_timeout");
    } catch (const std::exception&) {
      Trace(std::current_exception());
      why = TextKey("vs_return_by_load_fail");
      const std::string text = ExceptionHelper::ToTruncatedLogString(std::current_exception());
      fault = Json::Object{{"reason", Json::Object{{"type", "loading"}, {"message", text}}}};
    }
    if (!room) co_return;  // it has ended, and said why
    if (!why.empty()) {
      room->GoBack(I18N::Text(why), fault);
      co_return;
    }
    state = I18N::Text("vs_waiting_others");
    const double waits = UnscaledRunningTime();
    co_await Until([&] {
      back.SetActive(UnscaledRunningTime() - waits > kWayOut / 1000);
      return !room || MoreCome() || (room->match && room->match->start);
    });
    if (!room) co_return;  // it has ended, and said why
    back.SetActive(false);
    if (MoreCome()) co_return co_await Load();
    if (room->row.one_on_one && room->match->clock() > *room->match->start)
      co_return Rooms::Instance().BackToTab(I18N::Text("vs_return_by_load_fail"));
    room->Place = GameLocation::PlayRoom;
  }
};
const SceneType<LoadingRoom> kLoadingRoom;

}  // namespace
}  // namespace game
