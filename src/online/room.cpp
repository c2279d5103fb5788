// Who is in the room, and what its server says.

#include "online/room.h"

#include <algorithm>

#include "battle/match.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "online/waiting.h"
#include "realtime/client_status.h"
#include "shell/iris.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr int kReports = 200;         // ms between two words about how far it has loaded
constexpr double kTellsAgain = 2500;  // ms until the server should have heard where the player is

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

// Answers that say no. Whatever else comes back for a question is a yes, if it is only that it was heard.
constexpr WSMessageType kRefusals[] = {WSMessageType::PlayerJoinFail,
                                       WSMessageType::PlayerPrepareFail,
                                       WSMessageType::PlayerPrepareCancelFail,
                                       WSMessageType::RoomHostMatchFail_NotReady,
                                       WSMessageType::RoomHostMatchFail_Exit,
                                       WSMessageType::GameStartFail_PlayerNotReady,
                                       WSMessageType::GameStartFail_PlayerExit,
                                       WSMessageType::RoomRankChangeFail,
                                       WSMessageType::CommonNotify};

// How a 1v1 room hears where the player is.
WSMessageType Arrival(GameLocation place) {
  if (place == GameLocation::Loading) return WSMessageType::PlayerEnterLoading;
  if (place == GameLocation::PlayRoom) return WSMessageType::PlayerEnterPlayRoom;
  if (place == GameLocation::PlayRoomResult) return WSMessageType::PlayerEnterPlayRoomResult;
  return WSMessageType::PlayerEnterPrepare;
}

// What isn't told again stays.
Json Renewed(Json known, const Json& news) {
  if (!known.IsObject() || !news.IsObject()) return news.IsNull() ? known : news;
  for (const auto& [name, part] : news.Members()) known.Set(name, Renewed(known[name], part));
  return known;
}

// The closing of a room is no reason to wait, or to complain.
Task<> Quit(std::string path, Json body) {
  try {
    co_await NetworkHelper::SimplePostRequestAsync<Json>(path, {}, std::move(body));
  } catch (const std::exception&) {}
}

}  // namespace

Room::Room(GameStartInfo start)
    : info(std::move(start)), mode(ModeType::Find(info.mode)->make()), row(mode->Row(info)) {
  mode->asks = info.asks;
}

Room::~Room() {
  pings_.Cancel();
  EndMatch();
  if (GameRoom::Now.link.Get() == link.get()) GameRoom::Now = {};
  UpdateClientStatus();
  if (id.empty() || gone_) return;
  Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"room_id", id}};
  if (row.by_room_id) body.Set("is_invite", for_another_);
  if (!row.one_on_one) body.Set("season_id", AppState::SeasonID());
  Quit(kPath + row.path + "quit", std::move(body));
}

// Some servers name players by their ids alone.
const RoomPlayer* Room::Me() const {
  const auto& players = Players.Get();
  const std::string id = UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
  const auto me = std::ranges::find_if(players, [&](const RoomPlayer& player) {
    return player.user.AUID == UDIDManager::AUID() || (!id.empty() && player.id == id);
  });
  return me == players.end() ? nullptr : &*me;
}
const RoomPlayer* Room::Rival() const {
  for (const RoomPlayer& player : Players.Get())
    if (&player != Me() && !player.id.empty() && player.live && player.online != RoomPlayer::Left) return &player;
  return nullptr;
}

// --- in ---

Task<> Room::Open(std::string token) {
  const bool searches = info.by == GameStartInfo::Way::Match;
  const char* how = searches ? "match" : "create";
  if (!token.empty()) {
    how = "join";
    info.begins.Remove("relics");  // its host gives them
  }
  // Another player may have sent what is asked for. Where the room's id says it all, that has no place.
  Json body = token.empty() || !row.by_room_id ? info.asks : Json::Object{};
  body.Set("client_id", NetworkHelper::GetNewClientID()).Set("season_id", AppState::SeasonID());
  if (!token.empty()) body.Set(row.by_room_id ? "room_id" : "token", token);
  const Json reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>(kPath + row.path + how, {}, body);

  const Json& socket = reply["socket_info"].IsObject() ? reply["socket_info"] : reply;  // 1v1 has it apart
  const std::string url = socket["ws_url"].String();
  Take(reply["room"]);
  if (url.empty() || (id.empty() && !searches)) throw NoResponseException("no room");
  mode->Joined(reply);
  auto servers =
      FromJson<std::vector<UdpServer>>(reply["udp_servers"].IsArray() ? reply["udp_servers"] : Json::Array{});
  datagrams_ = socket["udp_server"];
  if (datagrams_.IsObject()) servers.push_back(FromJson<UdpServer>(datagrams_));
  pings_ = PingServers(std::move(servers), static_cast<int>(reply["udp_timeout"].Int()));

  pause_ = static_cast<double>(reply["progress_report_interval"].Int(kReports));

  LinkRules rules = row.link;
  rules.keep_alive = AppConfigManager::GetWebSocketConfig().GamingInterval;
  rules.sync_timeout = static_cast<int>(socket["sync_timeout"].Int());
  Hold(std::make_unique<Link>(url, Query(), rules));
  co_await link->Open();
}

void Room::Hold(std::unique_ptr<Link> held) {
  link = std::move(held);
  link->SetRoom(id, battle_, Query());
  GameRoom::Now = {.link = link.get(), .token = id, .refer = row.refer, .battle = battle_};
  UpdateClientStatus();
  link->Received.Subscribe(this, [this](const Message& message) { Hear(message); });
  link->State.Subscribe(this, [this](LinkState state) {
    if (!arrived_) return;
    if (state == LinkState::Lost && Place != GameLocation::PlayRoomResult) End(I18N::Text("vs_online_leaved_game"));
    if (state != LinkState::Available) return;
    told_ = TellPlace();  // what was said last may have been lost
    if (Place == GameLocation::Loading) TellPercent();
  });
}

// From here on a change of place shows.
void Room::Arrive() {
  arrived_ = true;
  const bool searches = info.by == GameStartInfo::Way::Match && !match;  // there is nothing to prepare
  if (searches) Place = GameLocation::Match;
  Place.Subscribe(this, [this](GameLocation place) { Show(place); });
  if (searches) search_ = Search();
}

Task<> Room::Search() {
  searching_since = link->Now();
  std::string why;
  try {
    co_await Start();
  } catch (const WSCommonErrorException& refused) {
    const auto& error = refused.Error;
    const bool tells = error && (!error->Msg.empty() || error->ErrCode == WSErrorCode::MatchSuspensionPenalty);
    why = tells ? DialogTool::ErrorText(std::current_exception()) : I18N::Text("vs_match_fail_error");
  } catch (const std::exception&) {
    why = I18N::Text("vs_match_fail_error");
  }
  if (!why.empty()) End(why);
}

Params Room::Query() const {
  Params query;
  if (!id.empty()) query.Set("room_id", id);
  if (id.empty() || battle_ < 0) return query;
  if (Place != GameLocation::Prepare || !arrived_) query.Set("battle_id", std::to_string(battle_));
  return query;
}

void Room::Show(GameLocation place) {
  AppManager::ChangeLocation(row.app, place);
  link->SetRoom(id, battle_, Query());
  told_ = TellPlace();
  clock_.Cancel();
  if (place == GameLocation::Prepare || place == GameLocation::PlayRoomResult) clock_ = link->KeepClock();
  const char* scene = row.loading;
  if (place == GameLocation::Prepare) scene = "PrepareRoom";
  if (place == GameLocation::PlayRoom) scene = "BattleRoom";
  if (place == GameLocation::PlayRoomResult) scene = row.result;
  if (scene && std::exchange(scene_, scene) != scene) {
    DialogManager::DismissAllDialog();
    GoThroughIris(scene, true);  // another room's may show
  }
  if (!farewell_.empty()) Dismiss(farewell_);
}

// Until the server has heard it. The next place takes over.
Task<> Room::TellPlace() {
  heard_ = false;
  told_.Cancel();
  if (!row.one_on_one) co_return link->Send(WSMessageType::PlayerGameLocationChange, ClientStatus());
  while (!heard_) {
    Send(Arrival(Place),
         Json::Object{{"extra", Json::Object{{"sync_time", link->Now()}, {"sync_time_success", link->Synced()}}}});
    co_await UnscaledDelay(kTellsAgain);
  }
}

// --- what the server says ---

void Room::Take(const Json& room) {
  if (!room.IsObject()) return;
  const auto before = std::pair(id, battle_);
  if (id.empty()) id = room["id"].String();
  battle_ = static_cast<int>(room["battle_id"].Int(battle_));
  version_ = static_cast<int>(room["version"].Int(version_));
  utoken_ = room["utoken"].String(utoken_);
  if (link && before != std::pair(id, battle_)) {
    GameRoom::Now.token = id;
    GameRoom::Now.battle = battle_;
    link->SetRoom(id, battle_, Query());
  }
  if (!room["players"].Items().empty()) Players = FromJson<std::vector<RoomPlayer>>(room["players"]);
  if (row.one_on_one)
    for (const RoomPlayer& player : Players.Get()) Loaded(player.id, player.percent);
  Told = room;
}

// What a message says of its player, beside the room.
void Room::TakeWord(const Message& message, const Json& detail) {
  auto players = Players.Get();
  const auto by = std::ranges::find_if(players, [&](const RoomPlayer& player) {
    const bool by_account = !message.auid.empty() && player.user.AUID == message.auid;
    return !player.id.empty() && (player.id == message.player_id || by_account);
  });
  if (by == players.end()) return;
  switch (message.type) {
    case WSMessageType::PlayerStatusChange:
      if (const int64_t status = detail["status"].Int()) by->status = static_cast<RoomPlayer::Status>(status);
      break;
    case WSMessageType::PlayerPrepare: by->status = RoomPlayer::Ready; break;
    case WSMessageType::PlayerPrepareCancel: by->status = RoomPlayer::Preparing; break;
    case WSMessageType::PlayerNetBad: by->online = RoomPlayer::Away; break;
    case WSMessageType::PlayerNetRecover: by->online = RoomPlayer::Here; break;
    case WSMessageType::ResourceLoadUpdate: return Loaded(by->id, detail["loading_progress"]);
    default: return;
  }
  Players = std::move(players);
}

bool Room::Own(const Message& message) const {
  const RoomPlayer* me = Me();
  return message.auid == UDIDManager::AUID() || (me && !me->id.empty() && message.player_id == me->id);
}

// Of an earlier battle, or of one that another player is already going to.
bool Room::OfAnotherBattle(const Message& message) const {
  const bool known = battle_ >= 0;  // else the first word of the room tells it
  if (!row.strict || !known || message.payload["room"]["battle_id"].Int(-1) == battle_) return false;
  if (message.type == WSMessageType::PlayerEnterNextPrepare || message.type == WSMessageType::PlayerRejoin)
    return !Own(message);
  return message.type != WSMessageType::RoomRestart && message.type != WSMessageType::RoomDismiss;
}

void Room::Hear(const Message& message) {
  const Json &room = message.payload["room"], &detail = message.payload["event_detail"];
  const bool ours = id.empty() || room["id"].String() == id;
  if (ours && OfAnotherBattle(message)) return;
  if (ours && message.type != WSMessageType::SendEmoticon) Take(room);
  TakeWord(message, detail);
  if (message.type == Arrival(Place) && Own(message)) heard_ = true;
  const GameLocation place = Place;
  const bool loading = place == GameLocation::Loading;
  switch (message.type) {
    case WSMessageType::PlayerJoin:
      if (!loading || !match) break;
      match->detail = Renewed(match->detail, detail);  // a god brings his own
      AddFighters(detail);                             // the server had room for one more
      Players.Notify();
      break;
    case WSMessageType::GameWillStart: SetStart(detail); break;
    case WSMessageType::GameResult: Settle(detail); break;
    case WSMessageType::PlayerRejoin:
      if (Own(message)) Return(detail);
      break;
    case WSMessageType::PlayerReceiveDuelCancel:
    case WSMessageType::PlayerExit:
    case WSMessageType::PlayerExit_Timeout:
      if (loading && row.one_on_one)
        GoBack(WSMessageType::PlayerEnterNextPrepare, I18N::Text("vs_return_by_player_exit"));
      break;
    case WSMessageType::RoomRestart:
      Prepare((loading || InBattle()) && !Own(message) ? I18N::Text("vs_load_fail_return_room") : "");
      break;
    case WSMessageType::RoomDismiss:
      gone_ = true;
      if (!row.one_on_one) return End(I18N::Text("vs_room_has_left"));
      if (!InBattle()) return End(I18N::Text(WhyClosed()));  // else the song is sung to its end
      break;
    case WSMessageType::PlayerJoinFail: return End(I18N::Text("vs_online_leaved_game"));
    case WSMessageType::GameEndInLoading: return Dismiss(detail["text"].String(I18N::Text(WhyClosed())));
    case WSMessageType::GameInvalidEnd:
      Rooms::Instance().ended_invalid = true;
      return End(I18N::Text("server_error_invalid_data"));
    case WSMessageType::CommonNotify:
      if (!row.one_on_one && place == GameLocation::Prepare) break;
      return Warn(FromJson<std::optional<WSCommonErrorModel>>(detail).value_or(WSCommonErrorModel()));
    default: break;
  }
  mode->Heard(*this, message);
  const auto step = std::ranges::find_if(kSteps, [&](const Step& s) { return message.type == s.on && place == s.in; });
  if (step != std::end(kSteps)) Go(step->to, detail);
}

// A step that the server's word makes.
void Room::Go(GameLocation place, const Json& detail) {
  if (place == GameLocation::Match) searching_since = detail["match_ts"].Int(link->Now());
  if (place == GameLocation::Loading) Begin(detail);
  if (place == GameLocation::Loading && !match) return;
  if (place != GameLocation::Prepare) return void(Place = place);
  Prepare();  // which ends a room without a place for that
  const bool was_ready = row.to_start && !row.one_on_one && Me() && !Me()->host;
  if (was_ready) SetStatus(RoomPlayer::Ready);  // the search was given up, nothing else has changed
}

// After a break. The server's word opens a battle, brings its result or takes the player back to where all prepare. From
// loading to the song, and from there to its result, only the player's own game leads: what it awaits goes on.
void Room::Return(const Json& detail) {
  const bool another = match && match->room["battle_id"] != Json(battle_);  // they have given up his, and prepare
  if (another && Place != GameLocation::PlayRoomResult) {
    Prepare(Place == GameLocation::Loading ? I18N::Text("vs_load_fail_return_room") : "");
    if (!row.to_start) return;
  }
  const bool waits = Place == GameLocation::Prepare || Place == GameLocation::Match;
  switch (static_cast<GameLocation>(detail["game_location"].Int())) {  // 1v1 names none
    case GameLocation::Loading:
    case GameLocation::PlayRoom:
      if (waits) Go(GameLocation::Loading, detail);
      break;
    case GameLocation::PlayRoomResult:
      if (!InBattle()) return End(I18N::Text("vs_online_leaved_game"));  // it ended without him
      Settle(detail);
      break;
    case GameLocation::Match:
      if (Place == GameLocation::Prepare) Go(GameLocation::Match, detail);
      break;
    case GameLocation::Prepare:
      if (Place == GameLocation::Prepare || Place == GameLocation::PlayRoomResult) break;
      if (search_.Ended()) return Prepare();  // else it asks again
      break;
    default: break;
  }
  for (const auto& [player, percent] : detail["loading_info"].Members()) Loaded(player, percent);
  SetStart(detail);
}

// --- out ---

// To where all agree on the next battle. Whoever was matched goes home.
void Room::Prepare(const std::string& text) {
  if (!row.to_start) return End(text);
  EndMatch();
  Place = GameLocation::Prepare;
  if (!text.empty()) Prompt::Alert(text);
}

void Room::End(const std::string& text) {
  if (Rooms::Instance().Current() != this) return void(gone_ = true);  // before he was in it
  const auto home = text.empty() ? row.home : nullptr;
  if (!home) return Rooms::Instance().BackToTab(text);
  Rooms::Instance().Leave();
  home();
}

// Who was matched, challenged or called knows of no room and no host.
const char* Room::WhyClosed() const {
  return row.to_start ? TextKey("vs_room_dismissed") : TextKey("vs_return_by_player_exit");
}

// Something is wrong, and the server knows what is to be done.
void Room::Warn(const WSCommonErrorModel& error) {
  const std::string text = error.Msg.empty() ? I18N::Text("vs_online_leaved_game") : error.Msg;
  if (row.by_room_id || error.Action == WSErrorAction::DisconnectAndReturnTab) return End(text);
  if (error.Action == WSErrorAction::ReturnToPrepare) GoBack(text);
  else Prompt::Alert(text);
}

void Room::Complain(const std::string& text) const {
  if (link->State == LinkState::Available) Prompt::Alert(text);
}

// The server has ended the battle. Whoever sings does so to the end, reads why, and goes home.
void Room::Dismiss(const std::string& text) {
  if (!InBattle()) return End(text);
  farewell_ = text;
  if (Place == GameLocation::PlayRoom && match && match->leave) return;
  DialogTool::CreateAlertDialog({.message = text, .doneAction = [] { Rooms::Instance().BackToTab(); }})->Show();
}

Task<> Room::GoBack(std::string text, Json why) {
  WSMessageType how = WSMessageType::PlayerEnterNextPrepare;
  if (Place == GameLocation::Match) how = WSMessageType::RoomMatchCancel;
  if (Place == GameLocation::Loading)
    how = row.one_on_one ? WSMessageType::RoomRestart : WSMessageType::PlayerResourceLoadFail;
  return GoBack(how, std::move(text), std::move(why));
}

// While they load, one of two takes both back; more begin without him. A line that is away may come back, so it asks until
// the link is lost.
Task<> Room::GoBack(WSMessageType how, std::string text, Json why) {
  Scope waiting = ShowWaiting(I18N::Text("vs_online_return_room_wait"), [text] { Rooms::Instance().BackToTab(text); });
  const bool others_wait = how == WSMessageType::PlayerResourceLoadFail;
  bool prepares = row.to_start && !Over() && (row.by_room_id || !others_wait);
  std::string refusal;
  for (bool asks = prepares || (others_wait && !Over()); asks;) {
    asks = false;
    try {
      co_await Ask(how, why);
    } catch (const WSCommonErrorException&) {
      refusal = DialogTool::ErrorText(std::current_exception());
    } catch (const std::exception&) {
      asks = link->State != LinkState::Lost && !Over();
      prepares = prepares && asks;
      if (!asks && text.empty()) text = I18N::Text(gone_ ? WhyClosed() : TextKey("vs_online_leaved_game"));
    }
  }
  waiting.Close();
  if (!refusal.empty() && match && Place == GameLocation::PlayRoomResult) {  // he may try again
    LetLeave();
    co_return Prompt::Alert(refusal);
  }
  if (text.empty()) text = refusal;
  if (prepares && refusal.empty()) Prepare(text);
  else End(text);
}

// --- what the player says ---

Json Room::WithBattle(Json payload) const {
  if (battle_ >= 0) payload.Set("battle_id", battle_);
  if (row.one_on_one && payload["status"].IsNull()) payload.Set("status", 0);
  return payload;
}
void Room::Send(WSMessageType type, Json payload) { link->Send(type, WithBattle(std::move(payload))); }
Task<Message> Room::Ask(WSMessageType type, Json payload) { return Await(this, type, WithBattle(std::move(payload))); }

// Belongs to nobody, so it ends with whoever awaits it; or with the room. Some refusals say that the game is over.
Task<Message> Room::Await(Ref<Room> room, WSMessageType type, Json payload) {
  std::optional<WSCommonErrorModel> refusal;
  try {
    Task<Message> asked = room->link->Ask(type, std::move(payload));
    const Scope ends([&] {
      if (!asked.Ended()) asked.Cancel();
    });
    co_await Until([&] { return asked.Ended() || !room || room->Over(); });
    if (!asked.Ended()) throw NoResponseException("the room is gone");
    Message answer = co_await asked;
    if (std::ranges::find(kRefusals, answer.type) == std::end(kRefusals)) co_return answer;
    refusal = FromJson<std::optional<WSCommonErrorModel>>(answer.payload["event_detail"]);
  } catch (const WSCommonErrorException& refused) {
    refusal = refused.Error;
  }
  const auto error = std::make_exception_ptr(WSCommonErrorException(refusal));
  if (!refusal || refusal->Action == WSErrorAction::None) std::rethrow_exception(error);
  if (room) {
    const std::string text = DialogTool::ErrorText(error);
    if (refusal->Action != WSErrorAction::ReturnToPrepare) room->End(text);
    else if (type == WSMessageType::PlayerEnterNextPrepare) room->Prepare(text);
    else room->GoBack(text);
  }
  throw Cancelled();  // whoever asked has been told
}

// The server chooses the way of the datagrams by them.
Task<Json> Room::WithPings(Json payload) {
  const Json status = row.one_on_one ? Json() : ClientStatus();
  for (const auto& [name, value] : status.Members()) payload.Set(name, value);
  co_return payload.Set("udp_info", WriteJson(co_await pings_));
}

Task<> Room::SetStatus(RoomPlayer::Status status) {
  Json payload = Json::Object{{"status", static_cast<int>(status)}};
  if (status == RoomPlayer::Ready) payload = co_await WithPings(std::move(payload));
  co_await Ask(WSMessageType::PlayerStatusChange, std::move(payload));
}

Task<> Room::Start(Json more) {
  Json payload = co_await WithPings(info.begins);
  for (const auto& [name, value] : more.Members()) payload.Set(name, value);
  co_await Ask(row.starts, std::move(payload));
}

}  // namespace game
