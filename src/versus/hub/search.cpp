#include "versus/hub/search.h"

#include "battle/teams.h"
#include "content/downloads.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "models/versus.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "online/iris.h"
#include "online/room.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "playroom/play_load.h"
#include "social/emoticons/likes.h"
#include "solo/difficulty.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"
#include "versus/hub/last_match.h"
#include "versus/hub/match_reports.h"
#include "versus/hub/player_card.h"
#include "versus/hub/reel.h"
#include "versus/hub/trouble.h"

namespace game {
namespace {

constexpr ConfigKey<int> kSearchLimit{"vs_match_duration", 60}, kLoadLimit{"vs_load_asset_duration", 120};  // s
constexpr double kEnterLimit = 20'000, kComplaintLimit = 1000;                                              // ms

Task<Json> Report(Json play, int delay) {
  Json result = co_await MatchReports::Send(std::move(play));
  co_await Delay(delay);  // the rival needs his time, too
  co_return result;
}

// A recorded rival likes a good match, too.
Task<> LikeLater(std::shared_ptr<Match> match, Json like) {
  co_await Delay(like["delay"].Double());
  const Fighter *from = match->Find(like["from"].String()), *to = match->Find(like["to"].String());
  if (from && to) ShowLike(from->card, to->card);
}

std::shared_ptr<Match> MakeMatch(const VSMatchInfoModel& info, Json reply) {
  const auto match = std::make_shared<Match>();
  const auto fighter = [](const PlayerInfoModel& player, PlayType side) {
    return Fighter{.id = player.PlayerID(), .name = NameOf(player.User), .side = side, .card = player};
  };
  match->stage = *info.Stage;
  match->stage.PlayTypeValue = static_cast<int>(info.PlayType);
  match->detail = std::move(reply);
  match->fighters = {fighter(Self(), info.PlayType), fighter(*info.Rival, info.RivalPlayType())};
  match->keep = MatchReports::Keep;
  match->report = [delay = info.Dummy.ResultDelay](Json play) { return Report(std::move(play), delay); };
  match->next = [] {
    AppManager::ChangeLocation(AppLocation::VSBattle, GameLocation::PlayRoomResult);
    GoThroughIris("VersusPlayRoomEnd");
    for (const Json& like : Match::Current->result["likes"].Items()) LikeLater(Match::Current, like);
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

// A room has settled the match, and says what it brought.
Task<Json> ReportLive(std::function<Task<Json>(Json)> report, Json play) {
  Json result = co_await report(std::move(play));
  if (!result.IsObject()) co_return result;  // the room is gone: the tab settles the match
  LastMatch::Settled();
  MatchReports::Count(result);
  co_return result;
}

Task<std::shared_ptr<const HitRecord>> FetchRecord(std::string match) {
  const Params query = {{"process_ids", match}, {"season_id", std::to_string(AppState::SeasonID())}};
  const auto reply =
      co_await NetworkHelper::SimpleGetRequestToJsonAsync<Json>("/korvandel/battle/process/resource/v2", query);
  if (!reply) throw JsonError("the rival's record is unreadable");
  const Json& record = (*reply)["processes"][match]["process"];
  constexpr auto occupied = static_cast<int>(ResponseErrorCode::OCCUPIED_BY_OTHER_DEVICE);
  if (record["err_code"].Int() == occupied) throw STokenException(LastMatch::Token);
  co_return record.IsObject() ? std::make_shared<const HitRecord>(FromJson<HitRecord>(record)) : nullptr;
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

void Track(const char* label) { Tracker::Send("battle_mode_matching_page", label); }

// --- the scene ---

class VersusLoading : public View {
  enum class Step { Searching, Found, Loading, Leaving } step = Step::Searching;
  const double began = RunningTime();
  std::shared_ptr<Match> match;
  Ref<Room> room;               // of a live match
  std::optional<Message> word;  // the server's, whether it is one
  Task<> run;
  bool away = false;

  Object searching = ui("searching"), versus = ui("versus"), song = ui("song");
  Text time = ui("time"), title = ui("title"), artist = ui("artist");
  Image cover = ui("cover"), left_bar = ui("leftBar"), right_bar = ui("rightBar"), flash = ui("flash");
  Button cancel = ui("cancel");
  Reel* reel = Open<Reel>(ui("reel"));
  PlayerCard *left = Open<PlayerCard>(ui("left")), *right = Open<PlayerCard>(ui("right"));
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();

  Task<> Start() override {
    Track("enter");
    NotificationCenter::StopBGMIfNeeded();
    versus.SetActive(false);
    flash.SetAlpha(0);
    for (const Image& bar : {left_bar, right_bar}) bar.SetAmount(0);
    cancel.OnClick([this] {
      Track("click_cancel");
      SoundManager::Instance().Play(SoundType::Back);
      GiveUp();
    });
    run = Run();
    return {};
  }
  void Frame() override {
    if (step != Step::Searching) return;
    const int seconds = static_cast<int>(RunningTime() - began);
    char text[16];
    std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
    time = text;
  }
  // A player who looks away in the search may be away for long. A match that is found waits for him.
  void Paused(bool paused) override {
    if (!std::exchange(away, paused) || paused || step != Step::Searching || LastMatch::Type == LastMatch::Live) return;
    GiveUp(I18N::Text("vs_match_fail_error"));
  }

  Task<> Run() {
    std::exception_ptr failure;
    try {
      co_await Within(1000 * kSearchLimit(), Find());
      cancel.SetActive(false);
      co_await Within(kEnterLimit, LastMatch::Tell(LastMatch::Action::Enter));
      if (LastMatch::Type == LastMatch::Recorded) LastMatch::Enter();
      co_await Reveal();
      co_await Within(1000 * kLoadLimit(), LastMatch::Type == LastMatch::Live ? LoadLive() : Load());
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (failure) co_return co_await Fail(failure);
    step = Step::Leaving;
    if (room) {
      LastMatch::Enter();  // a live match counts from its start: whose rival leaves before has not quit
      co_return void(room->Place = GameLocation::PlayRoom);
    }
    Match::Current = match;
    AppManager::ChangeLocation(AppLocation::VSBattle, GameLocation::PlayRoom);
    GoThroughIris("BattleRoom");
  }

  Task<> Find() {
    LastMatch::Forget();
    if (!AppState::Season) throw UnexpectedException("no season is known");
    Params query = {{"season_id", std::to_string(AppState::SeasonID())}};
    if (const std::string token = LastMatch::Token; !token.empty()) query.Set("stoken", token);
    Json reply = co_await NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/battle/match/v2", query);
    auto info = FromJson<VSMatchInfoModel>(reply);
    LastMatch::Token = info.SToken;
    if (info.Type == VSMatchInfoModel::MatchType::Online) {
      reply = co_await Meet(std::move(reply));
      if (room) co_return;
      info = FromJson<VSMatchInfoModel>(reply);
      LastMatch::Token = info.SToken;
    }
    if (info.MatchID.empty() || !info.Rival || !info.Stage) throw NoResponseException();
    LastMatch::Found(LastMatch::Recorded, info.MatchID);
    match = MakeMatch(info, std::move(reply));
    co_await Delay(info.Delay);
  }

  // Somebody else may be searching, too: both wait on a link until the server makes it their room, or sends a match
  // against a record in its place.
  Task<Json> Meet(Json reply) {
    const Params query{{"room_id", ""}, {"battle_id", "1"}, {"match_elapsed", std::to_string(MsSince(began))}};
    auto link = std::make_unique<Link>(reply["ws_url"].String(), query,
                                       LinkRules{.first = LinkRules::Until::Open,
                                                 .again = LinkRules::Until::Open,
                                                 .keep_alive = AppConfigManager::GetWebSocketConfig().GamingInterval});
    link->Received.Subscribe(this, [this](const Message& message) {
      const bool live =
          message.type == WSMessageType::RoomHostStart && !message.payload["room"]["players"].Items().empty();
      if (live || message.type == WSMessageType::TransferToSimulation) word = message;
    });
    TellPings(*link, std::move(reply), began);
    co_await Until([&] { return word || link->State == LinkState::Lost; });
    if (!word) throw NoResponseException("no word of the match");
    if (word->type == WSMessageType::TransferToSimulation) co_return word->payload["event_detail"]["match"];

    Rooms::Instance().Adopt({.mode = AppLocation::VSBattle, .by = GameStartInfo::Way::Match}, std::move(link), *word);
    room = Rooms::Instance().Current();
    if (!room || !room->match) throw NoResponseException("no match in the room");
    match = room->match;
    match->report = [report = match->report](Json play) { return ReportLive(report, std::move(play)); };
    LastMatch::Found(LastMatch::Live, room->id);
    co_return Json();
  }

  bool OnRight() const { return match->Self().side != PlayType::Boss; }
  const Image& OwnBar() const { return OnRight() ? right_bar : left_bar; }
  const Image& RivalBar() const { return OnRight() ? left_bar : right_bar; }

  Task<> Reveal() {
    step = Step::Found;
    const Fighter& rival = match->fighters[match->shown];
    const StageMetaModel& stage = match->stage;
    (OnRight() ? right : left)->Show(match->Self(), *match);
    (OnRight() ? left : right)->Show(rival, *match);
    right->team->LookLeft();
    title = stage.Title;
    artist = stage.Artist;
    difficulty->Refresh(stage.CurrentDifficulty());
    Pictures::Show(cover, stage.Cover);
    co_await reel->StopAt(TeamOf(rival.card.User.value_or(UserModel())).front().Icon);
    SEPlayer::Instance().PlayOneShot("SE_Match_Found");
    co_await Delay(500);
    flash.SetAlpha(1);
    FadeTo(flash, 0, 0.5);
    searching.SetActive(false);
    versus.SetActive(true);
    for (const auto& [card, from] : {std::pair(left, -700.f), std::pair(right, 700.f)}) {
      const Vec2 place = card->object.Position();
      card->object.SetPosition({place.x + from, place.y});
      MoveTo(card->object, place, 0.35, Ease::OutCubic);
    }
    co_await Delay(900);
  }

  Task<> Load() {
    step = Step::Loading;
    const Task<> rival_loads = LetRivalLoad();
    const auto record = FetchRecord(LastMatch::ID);
    const Task<> teams = LoadTeams(match);
    AppState::Mode = match->mode;
    match->assets = co_await LoadPlay(match->stage, [this](float share) { OwnBar().SetAmount(0.95f * share); });
    match->fighters[1].record = co_await record;
    co_await teams;
    OwnBar().SetAmount(1);
    co_await rival_loads;
  }
  Task<> LoadLive() {
    if (!room) throw Cancelled();  // it has ended, and said why
    step = Step::Loading;
    room->Players.Subscribe(this, [this](const auto&) {
      if (const RoomPlayer* rival = room->Rival()) RivalBar().SetAmount(static_cast<float>(rival->percent) / 100);
    });
    co_await room->Load([this](int percent) { OwnBar().SetAmount(static_cast<float>(percent) / 100); });
    co_await Until([this] { return !room || match->start; });
    if (!room) throw Cancelled();
  }
  // He has played already, and must not seem so.
  Task<> LetRivalLoad() {
    for (float share = 0; share < 1;) {
      co_await Delay(std::rand() % 150);
      RivalBar().SetAmount(share += 0.05f * static_cast<float>(1 + std::rand() % 3));
    }
  }

  // --- ways out ---

  Task<> Fail(std::exception_ptr error) {
    const Trouble trouble = TroubleOf(error);
    Tracker::Send("v2_vs_match_rival", "fail_" + std::to_string(static_cast<int>(trouble)));
    ReportError(error);
    if (step == Step::Loading) {
      step = Step::Leaving;
      LastMatch::not_loaded = true;
      co_await Complain(error);
      co_return Rooms::Instance().BackToTab(InSearch(trouble));  // the tab settles the match
    }
    const bool no_rival = trouble == Trouble::TimedOut && !match;
    GiveUp(no_rival ? I18N::Text("vs_match_timeout_error") : WhyNoMatch(error));
  }

  void GiveUp(const std::string& why = "") {
    if (std::exchange(step, Step::Leaving) == Step::Leaving) return;
    run.Cancel();
    Tell(match ? LastMatch::Action::GiveUp : LastMatch::Action::Cancel);
    if (match) LastMatch::Settled();
    Rooms::Instance().BackToTab();
    if (!why.empty()) Prompt::Alert(why);
  }
  static Task<> Tell(LastMatch::Action action) {
    try {
      co_await LastMatch::Tell(action);
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
};
const SceneType<VersusLoading> kVersusLoading;

}  // namespace

void SearchRival() {
  AppManager::ChangeLocation(AppLocation::VSBattle, GameLocation::Loading);
  GoThroughIris("VersusLoading");
}

}  // namespace game
