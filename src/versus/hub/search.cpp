#include "versus/hub/search.h"

#include "battle/load.h"
#include "battle/player_card.h"
#include "content/downloads.h"
#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "online/god_call.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "playroom/play_load.h"
#include "roles/team_roles.h"
#include "shell/iris.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"
#include "versus/hub/last_match.h"
#include "versus/hub/match_reports.h"
#include "versus/hub/recorded_match.h"
#include "versus/hub/reel.h"
#include "versus/hub/trouble.h"

namespace game {
namespace {

constexpr ConfigKey<int> kSearchLimit{"vs_match_duration", 60}, kGodLimit{"vs_god_slaying_duration", 120};  // s
constexpr double kEnterLimit = 20'000, kTellsAgain = 1000, kComplaintLimit = 1000;                          // ms

GodWish wish;  // of the latest search

Task<Json> Report(Json play, int delay) {
  Json result = co_await MatchReports::Send(std::move(play));
  co_await Delay(delay);  // the rival needs his time, too
  co_return result;
}

Task<> NotLoaded(std::exception_ptr why);
void Leave(std::exception_ptr why) {
  if (why) NotLoaded(why);
  else Rooms::Instance().BackToTab();
}

std::shared_ptr<Match> MakeMatch(const VSMatchInfoModel& info, Json reply) {
  const auto match = AgainstRecord(info, std::move(reply));
  match->keep = MatchReports::Keep;
  match->leave = Leave;
  match->report = [delay = info.Dummy.ResultDelay](Json play) { return Report(std::move(play), delay); };
  match->next = [] {
    AppManager::ChangeLocation(AppLocation::VSBattle, GameLocation::PlayRoomResult);
    GoThroughIris("VersusPlayRoomEnd");
  };
  return match;
}

int64_t MsSince(double began) { return static_cast<int64_t>(1000 * (RunningTime() - began)); }

Task<> TellPings(Link& link, Json match, double began) {
  const auto pings = co_await PingServers(FromJson<std::vector<UdpServer>>(match["udp_servers"]),
                                          static_cast<int>(match["udp_timeout"].Int()));
  co_await link.Ask(WSMessageType::PingUpload,
                    Json::Object{{"udp_info", WriteJson(pings)}, {"match_elapsed", MsSince(began)}});
}

// The server's last word of a live match.
bool Ends(const Message& message) {
  if (message.type == WSMessageType::CommonError) {  // no result comes any more
    const auto refused = WSMessageType(message.payload.Path("event_detail.request_type").Int());
    return refused == WSMessageType::GameResultReport || refused == WSMessageType::RequestGameResult;
  }
  constexpr WSMessageType kEnds[] = {WSMessageType::RoomDismiss, WSMessageType::GameEndInLoading,
                                     WSMessageType::GameInvalidEnd, WSMessageType::CommonNotify};
  return std::ranges::find(kEnds, message.type) != std::end(kEnds);
}
WSCommonErrorException WhyEnded(const Message& end) {
  const Json& told = end.payload["event_detail"];
  const Json& why = told.IsObject() ? told : end.payload;
  auto error = FromJson<std::optional<WSCommonErrorModel>>(why).value_or(WSCommonErrorModel());
  if (error.Msg.empty()) error.Msg = why["text"].String();
  return WSCommonErrorException(error);
}

// A room has settled the match, and says what it brought.
Task<Json> ReportLive(std::function<Task<Json>(Json)> report, Json play) {
  Json result = co_await report(std::move(play));
  if (!result.IsObject()) co_return result;  // the room is gone: the tab settles the match
  LastMatch::Settled();
  co_return result;
}

// --- a load that failed, as the server wants to know it ---

struct Complaint {
  enum Kind { Unknown, Missing, Damaged, TokenRefused, Storage, Clock } kind = Unknown;
  Json about = Json::Object{};
};
Complaint ComplaintOf(std::exception_ptr error) {
  const Json text = Json::Object{{"exception_message", ExceptionHelper::ToTruncatedLogString(error)}};
  try {
    std::rethrow_exception(error);
  } catch (const MD5Exception& damaged) {
    return {Complaint::Damaged, Json::Object{{"url", damaged.URL}}};
  } catch (const HttpError& failed) {
    return {failed.result.status == 404 ? Complaint::Missing : Complaint::Unknown,
            Json(text).Set("url", failed.result.url)};
  } catch (const STokenException& refused) {
    return {Complaint::TokenRefused, Json::Object{{"stoken", refused.SToken}}};
  } catch (const FileError&) {
    return {Complaint::Storage, Json::Object{{"storage_space", FreeSpaceMB()}}};
  } catch (const TimeSyncException&) {
    return {Complaint::Clock, text};
  } catch (...) {
    return {Complaint::Unknown, text};
  }
}
Task<> Complain(std::exception_ptr error) {
  const Complaint complaint = ComplaintOf(error);
  const Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()},
                                 {"type", LastMatch::Type.Get()},
                                 {"error", static_cast<int>(complaint.kind)},
                                 {"extra", complaint.about},
                                 {LastMatch::Type == LastMatch::Live ? "room_id" : "match_id", LastMatch::ID.Get()}};
  try {
    co_await Within(kComplaintLimit,
                    NetworkHelper::SimplePostRequestAsync<Json>("/korvandel/battle/match/error", {}, body));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

Task<> NotLoaded(std::exception_ptr why) {
  const Trouble trouble = TroubleOf(why);
  Tracker::Send("v2_vs_match_rival", "fail_" + std::to_string(static_cast<int>(trouble)));
  ReportError(why);
  LastMatch::not_loaded = true;
  co_await Complain(why);
  Rooms::Instance().BackToTab(WhyNoMatch(why, false));  // the tab settles the match
}

// A live match counts from its start: whose rival leaves before has not quit.
Task<> LoadLive(Ref<Room> room, Object more) {
  if (!room) throw Cancelled();  // it has ended, and said why
  ShowGodCall(more, *room);
  co_await room->Load();
  co_await Until([room] { return !room || room->match->start; });
  if (!room) throw Cancelled();
  LastMatch::Enter();
  room->Place = GameLocation::PlayRoom;
}

// Until an answer has come: whoever has entered a match and gives it up has lost it.
Task<> TellThatHeEnters() {
  for (;;) {
    try {
      co_return co_await LastMatch::Tell(LastMatch::Action::Enter);
    } catch (const HttpError& failed) {
      if (failed.result.error == HttpResult::Error::Protocol) throw;
    }
    co_await Delay(kTellsAgain);
  }
}

void Track(const char* label) { Tracker::Send("battle_mode_matching_page", label); }

// --- the scene ---

class VersusLoading : public View {
  enum class Stage { Searching, Found, Leaving } step = Stage::Searching;
  const double began = RunningTime();
  std::shared_ptr<Match> match;
  Ref<Room> room;  // of a live match
  std::optional<Message> start,
      word,  // the server's: that it begins, maybe without the players; whether it is a live one
      end;   // there will be none
  Task<> run;
  bool away = false;

  Text time = ui("time"), relics = ui("relics");
  Button cancel = ui("cancel");
  Reel* reel = Open<Reel>(ui("reel"));

  Task<> Start() override {
    Track("enter");
    relics.SetActive(wish.relics > 0);
    relics = I18N::TextWithArgs("using_relic_to_summon", {std::to_string(wish.relics)});
    SoundManager::Instance().PlayInstead("search", SettingItem::Effect);
    cancel.OnClick([this] {
      Track("click_cancel");
      SoundManager::Instance().Play(SoundType::Back);
      GiveUp();
    });
    run = Run();
    return {};
  }
  void Frame() override {
    if (step != Stage::Searching) return;
    const int seconds = static_cast<int>(RunningTime() - began);
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
    time = text;
  }
  // A player who looks away in the search may be away for long. A match that is found waits for him.
  void Paused(bool paused) override {
    if (!std::exchange(away, paused) || paused || step != Stage::Searching || room) return;
    GiveUp(I18N::Text("vs_match_fail_error"));
  }

  Task<> Run() {
    std::exception_ptr failure;
    try {
      co_await Within(1000 * (wish.slays_god ? kGodLimit() : kSearchLimit()), Find());
      cancel.SetActive(false);
      co_await Within(kEnterLimit, TellThatHeEnters());
      if (LastMatch::Type == LastMatch::Recorded) LastMatch::Enter();
      step = Stage::Found;
      co_await reel->StopAt(TeamOf(match->fighters[match->shown].card.User.value_or(UserModel())).front().Icon);
      SEPlayer::Instance().PlayOneShot("SE_Match_Found");
      co_await Delay(500);
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (failure) co_return Fail(failure);
    step = Stage::Leaving;
    Match::Current = match;
    LoadScene("MatchLoading");
  }

  Task<> Find() {
    LastMatch::Forget();
    if (!AppState::Season) throw UnexpectedException("no season is known");
    Params query = {{"season_id", std::to_string(AppState::SeasonID())}};
    if (const std::string token = LastMatch::Token; !token.empty()) query.Set("stoken", token);
    if (wish.relics > 0) query.Set("relics", std::to_string(wish.relics));
    Json reply = co_await NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/battle/match/v2", query);
    auto info = FromJson<VSMatchInfoModel>(reply);
    LastMatch::Token = info.SToken;
    if (info.Type == VSMatchInfoModel::MatchType::Online) {
      LastMatch::Type = LastMatch::Live;
      reply = co_await Meet(std::move(reply));
      if (room) co_return;
      info = FromJson<VSMatchInfoModel>(reply);
      LastMatch::Token = info.SToken;
    }
    if (info.MatchID.empty() || !info.Rival || !info.Stage) throw NoResponseException();
    LastMatch::Found(LastMatch::Recorded, info.MatchID);
    match = MakeMatch(info, std::move(reply));
    if (wish.relics > 0)
      match->load = [match = std::weak_ptr(match)](Object more, auto progress) {
        ShowNoGod(more);
        return LoadMatch(match.lock(), progress);
      };
    co_await Delay(info.Delay);
  }

  // Somebody else may be searching, too: both wait on a link until the server makes it their room, or sends a match
  // against a record in its place.
  Task<Json> Meet(Json reply) {
    const Params query{{"room_id", ""}, {"battle_id", "1"}, {"match_elapsed", std::to_string(MsSince(began))}};
    auto link = std::make_unique<Link>(reply["ws_url"].String(), query,
                                       LinkRules{.first = LinkRules::Until::Open,
                                                 .again = LinkRules::Until::Open,
                                                 .echoes = true,
                                                 .keep_alive = AppConfigManager::GetWebSocketConfig().GamingInterval,
                                                 .sync_timeout = static_cast<int>(reply["sync_timeout"].Int())});
    link->Received.Subscribe(this, [this](const Message& message) {
      if (message.type == WSMessageType::TransferToSimulation) word = message;
      if (message.type == WSMessageType::RoomHostStart) start = message;
      const bool refused = message.type == WSMessageType::CommonError || message.type == WSMessageType::PlayerJoinFail;
      if (refused || Ends(message)) end = message;
      const Json& there = message.payload["room"];
      if (!start || there["players"].Items().empty()) return;
      word = start;
      word->payload.Set("room", there);
    });
    TellPings(*link, std::move(reply), began);
    co_await Until([&] { return word || end || link->State == LinkState::Lost || step == Stage::Leaving; });
    if (step == Stage::Leaving) throw Cancelled();  // a room that is found now would hold a player who has gone
    if (!word && end) throw WhyEnded(*end);
    if (!word) throw NoResponseException("no word of the match");
    if (word->type == WSMessageType::TransferToSimulation) co_return word->payload["event_detail"]["match"];

    link->Received.Subscribe(link.get(), [](const Message& message) {
      if (Ends(message)) LastMatch::Settled();  // nobody has quit
    });
    Rooms::Instance().Adopt({.mode = AppLocation::VSBattle, .by = GameStartInfo::Way::Match}, std::move(link), *word);
    room = Rooms::Instance().Current();
    if (!room || !room->match) throw NoResponseException("no match in the room");
    match = room->match;
    if (wish.slays_god)  // as the god is told
      match->detail.Set("mode_info", Json::Object{{"vs", Json::Object{{"is_god_slaying", true}}}});
    match->report = [report = match->report](Json play) { return ReportLive(report, std::move(play)); };
    match->load = [room = room](Object more, auto) { return LoadLive(room, more); };
    match->leave = Leave;
    LastMatch::Found(LastMatch::Live, room->id);
    co_return Json();
  }

  // --- ways out ---

  void Fail(std::exception_ptr error) {
    const Trouble trouble = TroubleOf(error);
    Tracker::Send("v2_vs_match_rival", "fail_" + std::to_string(static_cast<int>(trouble)));
    ReportError(error);
    const bool no_rival = trouble == Trouble::TimedOut && !match;
    GiveUp(no_rival ? I18N::Text("vs_match_timeout_error") : WhyNoMatch(error));
  }

  void GiveUp(const std::string& why = "") {
    if (std::exchange(step, Stage::Leaving) == Stage::Leaving) return;
    run.Cancel();
    LastMatch::Tell(match ? LastMatch::Action::GiveUp : LastMatch::Action::Cancel);
    if (match) LastMatch::Settled();
    Rooms::Instance().BackToTab();
    if (!why.empty()) Prompt::Alert(why);
  }
};
const SceneType<VersusLoading> kVersusLoading;
const Step kSearch("search", [](const auto&) { SearchRival(); });

}  // namespace

void SearchRival(GodWish with) {
  wish = with;
  DialogManager::DismissAllDialog();  // the one that calls gods leads here, too
  AppManager::ChangeLocation(AppLocation::VSBattle, GameLocation::Loading);
  GoThroughIris("VersusLoading");
}

}  // namespace game
