#include "online/room.h"

#include <algorithm>

#include "battle/load.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "online/waiting.h"
#include "platform/tree/scene.h"
#include "realtime/client_status.h"
#include "shell/iris.h"
#include "shell/widgets/players.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kPingLimit = 200;            // ms
constexpr double kAsksAgain = 3;           // s between two questions for the results
constexpr double kDatagramsOpen = 10'000;  // ms until the way of the datagrams must be open
constexpr double kGoesBack = 10'000;       // ms until the room must let a player back into it

const std::string kPath = "/korvandel/battle/";

struct Step {
  WSMessageType on;
  GameLocation in, to;
};  // heard elsewhere: no step
constexpr Step kSteps[] = {
    {WSMessageType::RoomHostMatch, GameLocation::Prepare, GameLocation::Match},
    {WSMessageType::RoomMatchCancel, GameLocation::Match, GameLocation::Prepare},
    {WSMessageType::RoomHostStart, GameLocation::Prepare, GameLocation::Loading},
    {WSMessageType::RoomHostStart, GameLocation::Match, GameLocation::Loading},
};

// How a 1v1 room hears where the player is.
WSMessageType Arrival(GameLocation place) {
  if (place == GameLocation::Loading) return WSMessageType::PlayerEnterLoading;
  if (place == GameLocation::PlayRoom) return WSMessageType::PlayerEnterPlayRoom;
  if (place == GameLocation::PlayRoomResult) return WSMessageType::PlayerEnterPlayRoomResult;
  return WSMessageType::PlayerEnterPrepare;
}

PlayerInfoModel CardOf(const RoomPlayer& player) {
  PlayerInfoModel card{.User = player.user};
  if (player.rank.IsObject()) card.RankInfo = FromJson<VSRankModel>(player.rank);
  if (player.guild.IsObject()) card.Guild = FromJson<GuildPlayerIntroModel>(player.guild);
  return card;
}

// What it doesn't tell stays as it was counted here.
Tally TallyOf(Tally tally, const Json& result) {
  tally.score = result["score"].Double(tally.score);
  for (const auto& [name, judged] :
       {std::pair("perfect", InnerHitResult::Perfect), std::pair("great", InnerHitResult::Great),
        std::pair("good", InnerHitResult::Good), std::pair("miss", InnerHitResult::Miss)})
    tally.results[size_t(judged)] = static_cast<int>(result[name].Int(tally.results[size_t(judged)]));
  return tally;
}

Task<Json> Nothing() { co_return Json(); }

// The closing of a room is no reason to wait, or to complain.
Task<> Quit(std::string path, Json body) {
  try {
    co_await NetworkHelper::SimplePostRequestAsync<Json>(path, {}, std::move(body));
  } catch (const std::exception&) {}
}

}  // namespace

Room::Room(GameStartInfo start)
    : info(std::move(start)), mode(ModeType::Find(info.mode)->make()), row(mode->Row(info)) {}

Room::~Room() {
  pings_.Cancel();
  EndMatch();
  if (GameRoom::Now.link.Get() == link.get()) GameRoom::Now = {};
  UpdateClientStatus();
  if (id.empty() || gone_) return;
  Json body =
      Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {row.join_field, id}, {"is_invite", for_another_}};
  Quit(kPath + row.path + "quit", std::move(body));
}

const RoomPlayer* Room::Me() const {
  const auto& players = Players.Get();
  const auto me =
      std::ranges::find(players, UDIDManager::AUID(), [](const RoomPlayer& player) { return player.user.AUID; });
  return me == players.end() ? nullptr : &*me;
}
const RoomPlayer* Room::Rival() const {
  for (const RoomPlayer& player : Players.Get())
    if (&player != Me() && !player.id.empty() && player.online != RoomPlayer::Left) return &player;
  return nullptr;
}

// --- in ---

Task<> Room::Open(std::string token) {
  const char* how = info.by == GameStartInfo::Way::Match ? "match" : "create";
  if (!token.empty()) how = "join";
  Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"season_id", AppState::SeasonID()}};
  if (!token.empty()) body.Set(row.join_field, token);
  for (const auto& [name, value] : info.asks.Members()) body.Set(name, value);
  const Json reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>(kPath + row.path + how, {}, body);

  const Json& socket = reply["socket_info"].IsObject() ? reply["socket_info"] : reply;  // 1v1 has it apart
  id = reply["room"]["id"].String();
  const std::string url = socket["ws_url"].String();
  if (id.empty() || url.empty()) throw NoResponseException("no room");
  Take(reply["room"]);
  mode->Joined(reply);
  auto servers =
      FromJson<std::vector<UdpServer>>(reply["udp_servers"].IsArray() ? reply["udp_servers"] : Json::Array{});
  datagrams_ = socket["udp_server"];
  if (socket["udp_server"].IsObject()) servers.push_back(FromJson<UdpServer>(socket["udp_server"]));
  pings_ = PingServers(std::move(servers), static_cast<int>(reply["udp_timeout"].Int(kPingLimit)));

  LinkRules rules = row.link;
  rules.keep_alive = AppConfigManager::GetWebSocketConfig().GamingInterval;
  Hold(std::make_unique<Link>(url, Query(), rules));
  co_await link->Open();
}

void Room::Hold(std::unique_ptr<Link> held) {
  link = std::move(held);
  GameRoom::Now = {.link = link.get(), .token = id, .refer = row.refer, .battle = battle_};
  UpdateClientStatus();
  link->SetRoom(id, battle_, Query());
  link->Received.Subscribe(this, [this](const Message& message) { Hear(message); });
  link->State.Subscribe(this, [this](LinkState state) {
    if (state == LinkState::Available && Place == GameLocation::Loading) TellPercent();  // it may have been lost
    if (state == LinkState::Lost && arrived_ && Place != GameLocation::PlayRoomResult)
      Rooms::Instance().BackToTab(TextKey("vs_online_leaved_game"));
  });
}

// From here on a change of place shows.
void Room::Arrive() {
  arrived_ = true;
  const bool searches = !row.to_start && !match;  // there is nothing to prepare
  if (searches) Place = GameLocation::Match;
  Place.Subscribe(this, [this, first = true](GameLocation place) mutable { Show(place, std::exchange(first, false)); });
  if (searches) search_ = Search();
}

Task<> Room::Search() {
  try {
    co_await Start();
  } catch (const std::exception&) {
    Rooms::Instance().BackToTab(TextKey("vs_match_fail_error"));
  }
}

Params Room::Query() const {
  Params query{{"room_id", id}};
  if (Place != GameLocation::Prepare || !arrived_) query.Set("battle_id", std::to_string(battle_));
  return query;
}

void Room::Show(GameLocation place, bool first) {
  AppManager::ChangeLocation(row.app, place);
  link->SetRoom(id, battle_, Query());
  told_.Cancel();
  told_ = TellPlace();
  switch (place) {
    case GameLocation::Prepare: return GoThroughIris("PrepareRoom", first);  // another room's may show
    case GameLocation::Match:                                                // a search shows where it began
    case GameLocation::Loading:
      if (row.loading && ActiveScene() != row.loading) GoThroughIris(row.loading);
      return;
    case GameLocation::PlayRoom: return GoThroughIris("BattleRoom");
    case GameLocation::PlayRoomResult: return GoThroughIris(row.result);
  }
}

Task<> Room::TellPlace() {
  Json payload = ClientStatus();
  if (row.duel)
    payload = Json::Object{{"extra", Json::Object{{"sync_time", link->Now()}, {"sync_time_success", link->Synced()}}}};
  try {
    co_await Ask(row.duel ? Arrival(Place) : WSMessageType::PlayerGameLocationChange, std::move(payload));
  } catch (const std::exception&) {
    // The next one tells it.
  }
}

// --- what the server says ---

void Room::Take(const Json& room) {
  battle_ = static_cast<int>(room["battle_id"].Int(battle_));
  version_ = static_cast<int>(room["version"].Int(version_));
  utoken_ = room["utoken"].String(utoken_);
  GameRoom::Now.battle = battle_;
  if (!room["players"].Items().empty()) Players = FromJson<std::vector<RoomPlayer>>(room["players"]);
  if (match)
    for (const RoomPlayer& player : Players.Get())
      if (Fighter* fighter = match->Find(player.id); fighter && fighter != &match->Self())
        fighter->loaded = float(player.percent) / 100;
  Told = room;
}

bool Room::Own(const Message& message) const {
  const RoomPlayer* me = Me();
  return message.auid == UDIDManager::AUID() || (me && !me->id.empty() && message.player_id == me->id);
}

// Of an earlier battle, or of one that another player is already going to.
bool Room::OfAnotherBattle(const Message& message) const {
  if (!row.strict || message.payload["room"]["battle_id"] == Json(battle_)) return false;
  if (message.type == WSMessageType::PlayerEnterNextPrepare) return !Own(message);
  return message.type != WSMessageType::RoomRestart && message.type != WSMessageType::RoomDismiss;
}

void Room::Hear(const Message& message) {
  const Json &room = message.payload["room"], &detail = message.payload["event_detail"];
  if (room["id"] == Json(id) && message.type != WSMessageType::SendEmoticon) {
    if (OfAnotherBattle(message)) return;
    Take(room);
  }
  const bool loading = Place == GameLocation::Loading;
  switch (message.type) {
    case WSMessageType::RoomHostStart: Begin(detail); break;
    case WSMessageType::GameResult: Settle(detail); break;
    case WSMessageType::GameWillStart: SetStart(detail["start_ts"].Int()); break;
    case WSMessageType::PlayerRejoin: Return(detail); break;
    case WSMessageType::PlayerReceiveDuelCancel:
    case WSMessageType::PlayerExit:
    case WSMessageType::PlayerExit_Timeout:
      if (loading && row.duel) GoBack(TextKey("vs_return_by_player_exit"), WSMessageType::PlayerEnterNextPrepare);
      break;
    case WSMessageType::GameEndInLoading:
      if (loading) return Lose(I18N::Text("vs_room_dismissed"));
      break;
    case WSMessageType::RoomRestart:
      EndMatch();
      Place = GameLocation::Prepare;
      if (loading && !Own(message)) Prompt::Alert(I18N::Text("vs_load_fail_return_room"));
      break;
    case WSMessageType::RoomDismiss:
      gone_ = true;
      if (!InBattle()) return Lose(I18N::Text("vs_room_dismissed"));  // else the song is sung to its end
      break;
    case WSMessageType::GameInvalidEnd: return Lose(I18N::Text("server_error_invalid_data"));
    case WSMessageType::CommonNotify: return Lose(detail["msg"].String(I18N::Text("vs_online_leaved_game")));
    default: break;
  }
  mode->Heard(*this, message);
  const auto step = std::ranges::find_if(kSteps, [&](const Step& s) { return message.type == s.on && Place == s.in; });
  if (step != std::end(kSteps)) Place = step->to;
}

void Room::Lose(const std::string& text) {
  gone_ = true;
  Rooms::Instance().BackToTab();
  Prompt::Alert(text);
}

// After a break. The server's word opens a battle, brings its result or takes the player back to where all prepare. From
// loading to the song, and from there to its result, only the player's own game leads: what it awaits goes on.
void Room::Return(const Json& detail) {
  if (detail["start_ts"].Int() > 0) SetStart(detail["start_ts"].Int());
  const auto place = static_cast<GameLocation>(detail["game_location"].Int(0));  // 1v1 names none
  const bool battle = place == GameLocation::Loading || place == GameLocation::PlayRoom;
  if (place == GameLocation::PlayRoomResult) {
    if (!InBattle()) return Lose(I18N::Text("vs_online_leaved_game"));  // it ended without him
    Settle(detail);
  } else if (battle && !match) {
    Begin(detail);
    if (match && arrived_) Place = GameLocation::Loading;
  } else if (place == GameLocation::Prepare && Place != GameLocation::Prepare &&
             search_.Ended()) {  // else it asks again
    if (!row.to_start) return Lose(I18N::Text("vs_online_leaved_game"));
    EndMatch();
    if (arrived_) Place = GameLocation::Prepare;
  }
}

// Told twice, after a break, it is still one result.
void Room::Settle(const Json& detail) {
  if (match && !result_) result_ = detail;
}

void Room::SetStart(int64_t start) {
  if (!match) return;
  match->start = start;
  Tracker::Send("online_game", "game_will_start",
                {{"room_id", id},
                 {"battle_id", battle_},
                 {"start_ts", start},
                 {"sync_ts", link->Now()},
                 {"sync_state", link->Synced() ? 2 : 3},
                 {"app_location", WriteJson(row.app)},
                 {"refer", row.refer}});
}

// One fighter for each player: his side as his stage says, his place as he sits.
void Room::Begin(const Json& detail) {
  const RoomPlayer* me = Me();
  if (!me) return Lose(I18N::Text("vs_return_by_load_fail"));
  if (detail["udp_server"].IsObject()) datagrams_ = detail["udp_server"];
  const auto made = std::make_shared<Match>();
  made->mode = row.play;
  made->label = row.refer;
  made->stage = me->stage;
  made->detail = detail;
  for (const RoomPlayer& player : Players.Get()) {
    if (player.id.empty()) continue;
    if (&player == me) made->self = made->fighters.size();
    made->fighters.push_back({.id = player.id,
                              .name = NameOf(player.user),
                              .side = player.stage.GetPlayType(),
                              .place = player.position,
                              .card = CardOf(player),
                              .process = player.process,
                              .live = player.live && datagrams_.IsObject()});
  }
  made->free_touches = datagrams_.IsObject() && row.to_start;  // not after a search
  made->clock = [link = Ref(link.get())] { return link ? link->Now() : AppState::ServerTime(); };
  made->report = [room = Ref(this)](Json play) { return room ? room->Report(std::move(play)) : Nothing(); };
  made->next = [room = Ref(this)] {
    if (room && room->InBattle()) room->Place = GameLocation::PlayRoomResult;
  };
  made->leave = [room = Ref(this)](std::exception_ptr) {
    if (room) room->Next();
  };
  mode->Cast(*made, Players);
  for (const PlayType side : {PlayType::Boss, PlayType::Bf})
    if (std::ranges::find(made->fighters, side, &Fighter::side) == made->fighters.end())
      made->fighters.push_back({.name = I18N::Text("vs_computer"), .side = side});  // the computer
  made->shown = RivalToShow(*made);
  match = Match::Current = made;
  result_.reset();
}

void Room::EndMatch() {
  load_.request_stop();
  if (match) match->live = nullptr;  // others may hold the match for longer
  match = nullptr;
}

// --- what the player does ---

Json Room::WithBattle(Json payload) const {
  payload.Set("battle_id", battle_);
  if (version_ > 0) payload.Set("version", version_);
  return payload;
}

void Room::Send(WSMessageType type, Json payload) { link->Send(type, WithBattle(std::move(payload))); }

// An answer of another type is a refusal. Some say that the game is over.
Task<Message> Room::Ask(WSMessageType type, Json payload) { return Await(this, type, WithBattle(std::move(payload))); }

Task<Message> Room::Await(Ref<Room> room, WSMessageType type, Json payload) {
  std::optional<WSCommonErrorModel> refusal;
  try {
    Task<Message> asked = room->link->Ask(type, std::move(payload));
    const Scope ends([&] {
      if (!asked.Ended()) asked.Cancel();
    });  // also when nobody awaits this any more
    co_await Until([&] { return asked.Ended() || !room || room->gone_; });
    if (!asked.Ended()) throw NoResponseException("the room is gone");
    Message answer = co_await asked;
    if (answer.type == type) co_return answer;
    refusal = FromJson<WSCommonErrorModel>(answer.payload["event_detail"]);
  } catch (const WSCommonErrorException& refused) {
    refusal = refused.Error;
  }
  const auto error = std::make_exception_ptr(WSCommonErrorException(refusal));
  if (refusal && refusal->Action != WSErrorAction::None) {
    if (room) room->Lose(DialogTool::ErrorText(error));
    co_await Until([] { return false; });  // whoever asked goes with the room
  }
  std::rethrow_exception(error);
}

Task<> Room::SetStatus(RoomPlayer::Status status) {
  Json payload = Json::Object{{"status", static_cast<int>(status)}};
  if (status == RoomPlayer::Ready) payload.Set("udp_info", WriteJson(co_await pings_));
  co_await Ask(WSMessageType::PlayerStatusChange, std::move(payload));
}

Task<> Room::Start() {
  Json payload = Json::Object{{"udp_info", WriteJson(co_await pings_)}};
  for (const auto& [name, value] : info.begins.Members()) payload.Set(name, value);
  co_await Ask(row.duel ? WSMessageType::RoomHostStart : WSMessageType::RoomHostMatch, std::move(payload));
}

void Room::TellPercent() {
  Json payload = Json::Object{{"loading_progress", percent_}};
  if (percent_ == 100 && match) payload.Set("client_offset", match->plan.Music());
  Send(WSMessageType::ResourceLoadUpdate, std::move(payload));
}

Task<> Room::Load(std::function<void(int)> percent) {
  const auto loading = match;
  load_ = {};
  const std::stop_token stop = load_.get_token();
  const auto reach = [this, percent, stop](int reached) {
    if (stop.stop_requested() || (reached < percent_ + 5 && reached < 100)) return;  // not every little step
    percent_ = reached;
    TellPercent();
    percent(reached);
  };
  percent_ = 0;
  reach(5);
  co_await link->SyncClock();
  const Json& pings = loading->detail["ping_config"];
  if (std::ranges::any_of(loading->fighters, [&](const Fighter& f) { return f.live && &f != &loading->Self(); }) &&
      datagrams_.IsObject())
    loading->live = std::make_shared<PlayLink>(FromJson<UdpServer>(datagrams_), utoken_, loading->Self().id, row.duel,
                                               pings.IsObject() ? FromJson<PingConfig>(pings) : PingConfig());
  reach(15);
  const Task<> extras = mode->Load(loading, stop);
  co_await LoadMatch(loading, [reach](float share) { reach(15 + static_cast<int>(75 * share)); }, stop);
  co_await extras;
  const Task<> opened = loading->live ? loading->live->Open(stop) : Task<>();
  co_await UntilWithin(kDatagramsOpen, [&] { return opened.Ended(); }, stop);
  reach(100);
}

// Whoever has missed some hits of the others learns here what they made.
Task<Json> Room::Report(Json play) {
  const auto played = match;
  const bool ranked = row.play == PlayMode::MatchOnline;  // counts: nobody leaves it before it is settled
  const Scope waiting =
      ShowWaiting(I18N::Text("vs_online_waiting_battle_result"), ranked ? nullptr : std::function([this] { Next(); }));
  play.Remove("process");
  for (bool told = false; !result_ && !gone_ && match == played;) {
    try {
      co_await (told ? Ask(WSMessageType::RequestGameResult)
                     : Ask(WSMessageType::GameResultReport, Json::Object{{"result", play}}));
      told = true;
    } catch (const std::exception&) {
      // Once more, until the link is lost.
    }
    const double again = UnscaledRunningTime() + kAsksAgain;
    co_await Until([=, this] { return result_ || gone_ || UnscaledRunningTime() > again; });
  }
  const auto take = [&](const std::string& who, const Json& made) {
    if (Fighter* fighter = played->Find(who); fighter && made.IsObject())
      fighter->tally = TallyOf(fighter->tally, made);
  };
  for (const RoomPlayer& player : Players.Get()) take(player.id, player.result);
  if (!result_) co_return Json();
  for (const Json& made : (*result_)["scores"].Items()) take(made["player_id"].String(), made);
  if (row.duel) co_return Me() ? Me()->result : Json();  // there each seat has its own
  co_return *result_;
}

Task<> Room::Next() { return GoBack("", WSMessageType::PlayerEnterNextPrepare); }

Task<> Room::GoBack(std::string why, WSMessageType how) {
  if (!row.to_start || gone_) co_return Rooms::Instance().BackToTab(why);
  const Scope mask = Prompt::LoadingMask();
  try {
    const Task<Message> asked = Ask(how);
    co_await UntilWithin(kGoesBack, [&] { return asked.Ended(); });
    co_await asked;
  } catch (const std::exception&) {
    co_return Rooms::Instance().BackToTab(why);
  }
  EndMatch();
  Place = GameLocation::Prepare;
  if (!why.empty()) Prompt::Alert(I18N::Text(why));
}

}  // namespace game
