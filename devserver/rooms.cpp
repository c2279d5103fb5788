#include "devserver/rooms.h"

#include <algorithm>
#include <random>

#include "devserver/called_gods.h"
#include "devserver/coins.h"
#include "devserver/datagrams.h"
#include "devserver/factions.h"
#include "devserver/friends.h"
#include "devserver/guild.h"
#include "devserver/home_socket.h"
#include "devserver/listener.h"
#include "devserver/live_singers.h"
#include "devserver/people.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "devserver/strict.h"
#include "devserver/words.h"
#include "platform/run/time.h"
#include "realtime/datagram.h"

namespace game::devserver {
namespace {

constexpr int kCodeLength = 6;
constexpr double kLonely = 6, kGetsReady = 1, kAnswers = 1.5;  // s until a bot comes, is ready, says something
constexpr double kPatience = 20, kAfterSong = 6;               // s until the absent is out; when others wait for points
constexpr double kSearches = 2, kMeets = 5;                    // s until a search ends; with somebody else around
constexpr int64_t kUntilStart = 2500;                          // ms from the last load
constexpr int kPingLimit = 200;                                // ms

WSMessageType TypeOf(const Json& message) { return WSMessageType(message["type"].Int()); }

std::mt19937& Dice() {
  static std::mt19937 dice{std::random_device{}()};
  return dice;
}

std::string Code(int length, std::string_view letters) {
  std::string code;
  for (int i = 0; i < length; ++i) code += letters[Dice()() % letters.size()];
  return code;
}

std::shared_ptr<Room> Find(Server& server, const std::string& id) {
  auto& all = server.Common().Of<Rooms>().all;
  const auto found = all.find(id);
  return found == all.end() ? nullptr : found->second;
}

// A host whom the server plays begins once all are ready.
void BeginIfReady(Room& room) {
  const auto is_ready = [](const Room& there) {
    return there.seats[0].bot && there.seats[0].host && !there.playing && !there.duel &&
           there.seats.size() >= there.kind.to_start &&
           std::ranges::all_of(there.seats, [](const Seat& seat) { return seat.status == Seat::Ready; });
  };
  if (is_ready(room))
    Later(room, kGetsReady, [is_ready](Room& there) {
      if (is_ready(there)) there.Begin(there.seats[0]);
    });
}

void BotsGetReady(Room& room) {
  Later(room, kGetsReady, [](Room& there) {
    for (Seat& seat : there.seats) {
      if (!seat.bot || there.playing || seat.status == Seat::Ready) continue;
      seat.status = Seat::Ready;
      there.Tell(PlayerStatusChange, seat);
    }
    BeginIfReady(there);
  });
}

// To a guild's room its own singers come first.
std::string AnyBot(const Room& room) {
  std::vector<std::string> names;
  if (!room.created["guild_id"].String().empty())
    for (const std::string& id : MatesOf(room.Host(), PlayerId(room.Host().account)))
      if (id.starts_with("bot-") && !std::ranges::count(room.seats, id, &Seat::Id) &&
          CardOf(room.Host(), id)->GameState == GameState::Idle)
        names.push_back(id.substr(4));
  if (names.empty()) names.assign(std::begin(kBots), std::end(kBots));
  return names[Dice()() % names.size()];
}

// Nobody has to wait for others.
void CallAnyBot(Room& room) {
  if (room.seats.size() < room.kind.to_start) CallBot(room, kLonely, AnyBot(room));
}

// For which side of the season he sings; 0 before he knows his song.
int WorldFactionOf(const Seat& seat) {
  return seat.stage.IsNull() ? 0 : FactionOf(PlayType(seat.stage["play_type"].Int()));
}

// As 1v1 rooms tell their players.
Json FlatPlayer(const Seat& seat, Json card) {
  return card.Set("duty", seat.host ? 1 : 2)
      .Set("online", static_cast<int>(seat.online))
      .Set("status", static_cast<int>(seat.status))
      .Set("stage_info", seat.stage.IsNull() ? Json() : Json::Object{{"stage", seat.stage}})
      .Set("loading_progress", seat.progress)
      .Set("world_faction", WorldFactionOf(seat))
      .Set("summoner_player_id", seat.summoned_by)
      .Set("result", seat.result)
      .Set("non_real_player", seat.bot);
}

// As the other player is told of him.
Json PlayerOf(const Room& room, const Seat& seat, const Seat& whom) {
  const Request& to = whom.who;
  const VSRankModel rank = seat.bot ? *CardOf(room.Host(), seat.Id())->RankInfo : RankOf(seat.who);
  const Json card = Json::Object{{"user", seat.user},
                                 {"rank_info", platform::WriteJson(rank)},
                                 {"guild", platform::WriteJson(GuildOf(to, seat.Id()))},
                                 {"relation", static_cast<int>(RelationTo(to, seat.Id()))}};
  if (!room.kind.role) return FlatPlayer(seat, card);
  const auto known = [](std::optional<int> number) { return number ? Json(*number) : Json(); };
  const bool gone_on = room.playing && seat.battle > whom.battle;  // he has left this battle
  return Json::Object{{"player", card},
                      {room.kind.role, Json::Object{{"duty", seat.host ? 1 : 2},
                                                    {"location", seat.place},
                                                    {"online", static_cast<int>(gone_on ? Seat::Left : seat.online)},
                                                    {"status", static_cast<int>(seat.status)},
                                                    {"hit_type", seat.process.empty() ? 2 : 1},
                                                    {"faction", known(seat.faction)},
                                                    {"world_faction", WorldFactionOf(seat)},
                                                    {"player_class", known(seat.player_class)},
                                                    {"position", known(seat.position)},
                                                    {"summoner_player_id", seat.summoned_by}}},
                      {"stage", seat.stage},
                      {"process_id", seat.process}};
}

// Who searches hears of his room only when the search has begun.
Json Welcome(const Request& request, const Room& room, const Seat& to) {
  const Json socket = SocketInfo(room.server, room.matched ? "?duel=" + room.id : "");
  if (!room.kind.role) return Json::Object{{"room", room.Picture(to)}, {"socket_info", socket}};
  Json reply = room.kind.about ? room.kind.about(request) : Json::Object{};
  return reply.Set("room", room.matched ? Json() : room.Picture(to))
      .Set("ws_url", socket["ws_url"])
      .Set("udp_servers", Json::Array{socket["udp_server"]})
      .Set("udp_timeout", kPingLimit)
      .Set("sync_timeout", socket["sync_timeout"]);
}

void LeaveAll(const Request& request) {
  if (Room* room = request.Common<Rooms>().Of(request.account)) room->Leave(request.account, PlayerExit);
}

// Where others wait for the same.
Room* SearchLike(const Request& request, const RoomKind& kind) {
  for (const auto& [id, room] : request.Common<Rooms>().all)
    if (&room->kind == &kind && room->matched && !room->playing && room->seats.size() < kind.seats &&
        room->created["period_id"] == request.body["period_id"])
      return room.get();
  return nullptr;
}

Reply Create(const Request& request, const RoomKind& kind) {
  LeaveAll(request);
  const bool matched = request.path.ends_with("/match");
  if (Room* others = matched ? SearchLike(request, kind) : nullptr)
    return Ok(Welcome(request, *others, *others->Sit(UserOf(request), &request)));
  Room& room = request.Common<Rooms>().Open(*request.server, kind.key);
  room.matched = matched;
  if (kind.role) room.rank = RankOf(request).Rank;  // the others fit the host
  else room.decors = RoomDecorsOf(request);
  room.created = request.body;
  return Ok(Welcome(request, room, *room.Sit(UserOf(request), &request)));
}

Reply Join(const Request& request, const RoomKind& kind) {
  const Json& code = request.body[request.body["token"].IsNull() ? "room_id" : "token"];
  const auto room = Find(*request.server, code.String());
  if (!room || room->duel || &room->kind != &kind) return Refuse(6, "There is no such room.");
  if (room->playing) return Refuse(44, "They are playing.");
  const auto bot = std::ranges::find_if(room->seats, [](const Seat& seat) { return seat.bot && !seat.host; });
  if (room->seats.size() >= room->Seats() && bot == room->seats.end()) return Refuse(43, "The room is full.");
  LeaveAll(request);
  if (bot != room->seats.end()) {  // bots make room
    const Seat gone = *bot;
    room->seats.erase(bot);
    room->Tell(PlayerExit, gone);
  }
  return Ok(Welcome(request, *room, *room->Sit(UserOf(request), &request)));
}

Reply Quit(const Request& request, const RoomKind&) {
  if (const auto room = Find(*request.server, request.body["room_id"].String()))
    room->Leave(request.account, PlayerExit);
  return Ok();
}

// ".../bossfight/create"
const Route rooms("POST", "/korvandel/battle/*", [](const Request& request) {
  const size_t begin = std::string_view("/korvandel/battle/").size(), slash = request.path.find('/', begin);
  const RoomKind* kind = RoomKind::Find(request.path.substr(begin, slash - begin));
  const std::string what = slash == std::string::npos ? "" : request.path.substr(slash + 1);
  if (!kind) return NotFound();
  if (what == "quit") return Quit(request, *kind);
  if (kind->open && !kind->open(request)) return Refuse(6, "This is closed for now.");
  if (what == "create" || what == "match") return Create(request, *kind);
  return what == "join" ? Join(request, *kind) : NotFound();
});

// Whoever speaks on a room's socket, and where. None for a room that is gone.
struct Speaker {
  explicit Speaker(Socket& socket) : account(socket.opened.account) {
    const std::string duel = socket.opened.Query("duel");
    room = Find(*socket.opened.server, duel.empty() ? socket.opened.Query("room_id") : duel);
    seat = room ? room->Of(account) : nullptr;
    if (room && !seat && room->duel && room->seats.size() < room->kind.seats)
      seat = room->Sit(UserOf(socket.opened), &socket.opened);
  }
  explicit operator bool() const { return seat; }
  std::string account;
  std::shared_ptr<Room> room;
  Seat* seat = nullptr;
};

// The answer has the same type and client id. It goes to whoever asked.
void Echo(Room& room, Seat& by, const Json& message) { room.Tell(by, TypeOf(message), by, {}, message); }

// Whoever misses an answer asks again with the same client id. What he asked for happens once.
using Handler = void (*)(Room& room, Seat& by, const Json& message);
Messages On(WSMessageType type, Handler handler) {
  return Messages("/ws/room", type, [handler](Socket& socket, const Json& message) {
    const Speaker by(socket);
    if (!by) return;
    const bool again = !by.seat->heard.insert(message["client_id"].String()).second;
    (again ? Echo : handler)(*by.room, *by.seat, message);
  });
}

// What the 1040 tells him, and the 1190 once more.
Json Beginning(const Room& room, const Seat& to) {
  Json detail = room.kind.begins(room, to);
  if (!to.summoned_by.empty()) detail.Set("mode_info", CalledTo(room, to));
  return MatchPart::AddAll(room.Host(), {to.stage["sid"].String(), room.kind.key}, std::move(detail));
}

const Messages opened("/ws/room", Messages::kOpened, [](Socket& socket, const Json&) {
  const Speaker by(socket);
  if (!by) {
    const Json gone = Json::Object{{"err_code", 2}, {"msg", "There is no such room."}};
    socket.Send(
        Json::Object{{"type", static_cast<int>(PlayerJoinFail)}, {"payload", Json::Object{{"event_detail", gone}}}});
    return socket.Close();
  }
  Room& room = *by.room;
  Seat& seat = *by.seat;
  const bool returns = seat.online == Seat::Away;
  const bool first = seat.socket.expired() && !returns;
  seat.socket = socket.weak_from_this();
  seat.online = Seat::Here;
  if (room.duel && !room.playing) {  // begins when both are there
    const auto there = [](const Seat& player) { return player.bot || !player.socket.expired(); };
    if ((room.kind.role || room.seats.size() == room.kind.seats) && std::ranges::all_of(room.seats, there))
      room.Begin(seat);
    return;
  }
  if (first) {
    room.Tell(PlayerJoin, seat);
    return CallAnyBot(room);
  }
  Json loaded = Json::Object{};
  for (const Seat& other : room.seats) loaded.Set(other.Id(), other.progress);
  Json detail = Json::Object{};
  if (room.kind.role) {  // where the battle is by now, whatever he has seen of it
    enum Place { Prepares = 1, Loads, Plays, SeesResult };
    const Place place = !room.playing ? Prepares : room.Over() ? SeesResult : room.start ? Plays : Loads;
    if (place == SeesResult) detail = seat.outcome;
    if (place == Loads || place == Plays) detail = Beginning(room, seat).Set("loading_info", loaded);
    detail.Set("game_location", static_cast<int>(place));
  }
  if (room.start) detail.Set("start_ts", room.start).Set("is_centralized", Referee::Judges(room));
  room.Tell(seat, PlayerRejoin, seat, detail);
  for (Seat& other : room.seats)
    if (&other != &seat) room.Tell(other, PlayerNetRecover, seat);
});

// Whoever was still there has gone on to prepare the next battle.
bool Deserted(const Room& room) {
  const auto in = [&](int battle) {
    return std::ranges::any_of(
        room.seats, [&](const Seat& seat) { return !seat.bot && seat.online == Seat::Here && seat.battle == battle; });
  };
  return in(room.battle + 1) && !in(room.battle);
}

double LeftOfSong(const Room& room) {  // s
  if (Deserted(room)) return 0;
  const Song* song = SongOf(room.seats[0].stage["sid"].String());
  const int64_t now = platform::UnixTimeMs();
  return room.start && song ? static_cast<double>(room.start + room.music + song->length - now) / 1000 : 0;
}

// Who is away during a song may come back until it ends. Then the others soon want their points.
void Miss(Room& room, Seat& absent) {
  const bool sings = room.start && absent.result.IsNull();
  const double patience = sings ? std::max(LeftOfSong(room), 0.) + kAfterSong : kPatience;
  Later(room, patience, [auid = absent.who.account, gone = absent.gone](Room& there) {
    Seat* seat = there.Of(auid);
    if (!seat || seat->online != Seat::Away || seat->gone != gone) return;
    if (LeftOfSong(there) > 0) Miss(there, *seat);  // it has begun since
    else there.Leave(auid, PlayerExit_Timeout);
  });
}

const Messages closed("/ws/room", Messages::kClosed, [](Socket& socket, const Json&) {
  const Speaker by(socket);
  if (!by || by.seat->socket.lock().get() != &socket) return;
  by.seat->online = Seat::Away;
  ++by.seat->gone;
  by.room->Tell(PlayerNetBad, *by.seat);
  Miss(*by.room, *by.seat);
});

void EchoToAll(Room& room, Seat& by, const Json& message) { room.Tell(TypeOf(message), by, {}, message); }

const Messages clock_probe = On(SyncTime, Echo), pings = On(PingUpload, Echo);
const Messages status_told = On(GetClientStatus, [](Room&, Seat&, const Json&) {});

void Arrive(Room& room, Seat& by, const Json& message) {
  by.place = 1 + static_cast<int>(message["type"].Int() - static_cast<int>(PlayerEnterPrepare)) / 10;
  Echo(room, by, message);
}
const Messages changes_place = On(PlayerGameLocationChange, [](Room& room, Seat& by, const Json& message) {
  by.place = static_cast<int>(message["payload"]["game_location"].Int(by.place));
  Echo(room, by, message);
});
// True if it has closed since its host has come.
bool Closed(const Room& room, const Seat& by, const Json& message) {
  if (!room.kind.open || room.kind.open(by.who)) return false;
  constexpr int kLeaves = 1;
  if (const auto socket = by.socket.lock()) socket->Refuse(message, 0, "This is closed for now.", kLeaves);
  return true;
}
const Messages asks_for_match = On(RoomHostMatch, [](Room& room, Seat& by, const Json& message) {
  if ((!by.host && !room.matched) || room.playing) return room.Tell(by, GameStartFail_PlayerNotReady, by, {}, message);
  if (!room.matched && room.seats.size() < room.kind.to_start)
    return room.Tell(by, GameStartFail_PlayerExit, by, {}, message);
  if (Closed(room, by, message)) return;
  room.Tell(RoomHostMatch, by, Json::Object{{"match_ts", platform::UnixTimeMs()}}, message);
  by.wish = message["payload"];
  if (std::exchange(room.searching, true)) return;
  room.asked = message["payload"];
  const auto begin = [](Room& there) {
    if (std::exchange(there.searching, false)) there.Begin(there.seats[0]);
  };
  if (IsStrict(room.server)) return begin(room);  // as fast as can be
  Later(room, room.matched && OthersAreHere(by.who) ? kMeets : kSearches, begin);
});
const Messages gives_up = On(RoomMatchCancel, [](Room& room, Seat& by, const Json& message) {
  if (room.matched && room.searching) return Echo(room, by, message);  // the others wait on
  if (std::exchange(room.searching, false)) room.Tell(RoomMatchCancel, by, {}, message);
  else room.Tell(by, GameStartFail_PlayerNotReady, by, {}, message);
});
const Messages prepares = On(PlayerEnterPrepare, Arrive), loads = On(PlayerEnterLoading, Arrive),
               plays = On(PlayerEnterPlayRoom, Arrive), sees_result = On(PlayerEnterPlayRoomResult, Arrive);

const Messages decorating = On(RoomDecorating, EchoToAll), decorated = On(RoomDecorated, EchoToAll),
               like = On(SendLike, EchoToAll);

// Whom the server plays says the same back.
const Messages emoticon = On(SendEmoticon, [](Room& room, Seat& by, const Json& message) {
  const Json said = Json::Object{{"emoticon", message.Path("payload.emoticon")}};
  room.Tell(SendEmoticon, by, said, message);
  Later(room, kAnswers, [said](Room& there) {
    for (const Seat& seat : there.seats)
      if (seat.bot) there.Tell(SendEmoticon, seat, said);
  });
});

const Messages rank = On(RoomRankChange, [](Room& room, Seat& by, const Json& message) {
  if (by.host) room.rank = static_cast<int>(std::clamp<int64_t>(message["payload"]["rank"].Int(100), 100, 600));
  room.Tell(by.host ? RoomRankChange : RoomRankChangeFail, by, {}, message);
});

const Messages status = On(PlayerStatusChange, [](Room& room, Seat& by, const Json& message) {
  if (by.status == Seat::Editing) by.user = UserOf(by.who);  // he may have changed his team
  by.status = static_cast<Seat::Status>(std::clamp<int64_t>(message["payload"]["status"].Int(1), 1, 3));
  room.Tell(PlayerStatusChange, by, {}, message);
  BeginIfReady(room);
});

const Messages start = On(RoomHostStart, [](Room& room, Seat& by, const Json& message) {
  const bool all_ready =
      !room.playing && std::ranges::all_of(room.seats, [](const Seat& s) { return s.host || s.status == Seat::Ready; });
  if (room.seats.size() < room.kind.to_start) room.Tell(by, GameStartFail_PlayerExit, by, {}, message);
  else if (!by.host || !all_ready) room.Tell(by, GameStartFail_PlayerNotReady, by, {}, message);
  else if (!Closed(room, by, message)) room.Begin(by, message);
});

void StartIfLoaded(Room& room) {
  const auto loads = [&](const Seat& s) {
    return !s.bot && s.online != Seat::Left && s.battle == room.battle && s.progress < 100;
  };
  if (room.start || std::ranges::any_of(room.seats, loads)) return;
  room.start = platform::UnixTimeMs() + kUntilStart;
  for (Seat& seat : room.seats)
    if (seat.bot && seat.process.empty()) seat.will = SingLive(room, seat, room.start + room.music);
  if (room.begins) room.begins(room);
  if (room.kind.sings) room.kind.sings(room);
  room.Tell(GameWillStart, room.seats[0],
            Json::Object{{"start_ts", room.start}, {"is_centralized", Referee::Judges(room)}});
}

const Messages progress = On(ResourceLoadUpdate, [](Room& room, Seat& by, const Json& message) {
  if (!room.playing || room.start) return;
  by.progress = static_cast<int>(std::clamp<int64_t>(message["payload"]["loading_progress"].Int(), 0, 100));
  if (by.progress == 100) room.music = message["payload"]["client_offset"].Int();
  for (Seat& other : room.seats)
    if (other.bot) other.progress = by.progress;
  room.Tell(ResourceLoadUpdate, by, Json::Object{{"loading_progress", by.progress}}, message);
  StartIfLoaded(room);
});

// Whoever missed the results asks for them.
const Messages report = On(GameResultReport, [](Room& room, Seat& by, const Json& message) {
  if (by.result.IsNull()) by.result = message["payload"]["result"];
  for (Seat& seat : room.seats)
    if (seat.bot) seat.result = seat.will;
  Echo(room, by, message);
  room.TellResults(by);
});
// What the winner does to the loser.
const Messages fate = On(WinGameEffect, [](Room& room, Seat& by, const Json& message) {
  room.Tell(WinGameEffect, by, Json::Object{{"kill_anim_rid", message["payload"]["kill_anim_rid"]}}, message);
});
const Messages wants_results = On(RequestGameResult, [](Room& room, Seat& by, const Json& message) {
  Echo(room, by, message);
  if (room.Over()) room.Tell(by, GameResult, by, by.outcome);
});

void Enter(Seat& seat, int battle) {
  seat.battle = battle;
  seat.progress = 0;
  seat.place = 1;
  seat.status = seat.host ? Seat::Ready : Seat::Preparing;
}

// Of a room whose host has left a battle the next player becomes it.
void FindHost(Room& room) {
  const auto heir = std::ranges::find(room.seats, false, &Seat::bot);
  if (heir == room.seats.end() || std::ranges::count(room.seats, true, &Seat::host) > 0) return;
  heir->host = true;
  heir->status = Seat::Ready;
}

// Back to where all prepare. Whoever has left is gone now.
void Prepare(Room& room, int battle) {
  std::erase_if(room.seats, [](const Seat& seat) { return seat.online == Seat::Left || !seat.process.empty(); });
  FindHost(room);
  std::ranges::stable_partition(room.seats, &Seat::host);  // who played against the others sits with them again
  room.battle = battle;
  room.playing = false;
  room.start = 0;
  for (Seat& seat : room.seats) {
    if (seat.battle != battle) Enter(seat, battle);  // else he may be ready
    seat.stage = seat.result = seat.outcome = {};
    seat.reached = 0;
  }
  BotsGetReady(room);
  CallAnyBot(room);
}

void Restart(Room& room, Seat& by, const Json& message) {
  const std::string auid = by.who.account;
  Prepare(room, room.battle + 1);
  room.Tell(RoomRestart, *room.Of(auid), {}, message);
}
const Messages restart = On(RoomRestart, Restart);

// The next battle is prepared once nobody sings in this one, or looks at its result.
bool GoOn(Room& room) {
  const int next = room.battle + 1;
  const auto goes_on = [&](const Seat& s) { return s.bot || s.online == Seat::Left || s.battle == next; };
  if (!room.playing || !std::ranges::all_of(room.seats, goes_on)) return false;
  Prepare(room, next);
  return true;
}

// Of two players both go back; more begin without him.
const Messages load_fails = On(PlayerResourceLoadFail, [](Room& room, Seat& by, const Json& message) {
  if (!room.kind.role) return Restart(room, by, message);
  const std::string auid = by.who.account;
  Enter(by, room.battle + 1);
  by.result = Json::Object{};
  if (!GoOn(room)) StartIfLoaded(room);
  Echo(room, *room.Of(auid), message);
});

// Each goes on when he likes.
const Messages next = On(PlayerEnterNextPrepare, [](Room& room, Seat& by, const Json& message) {
  const std::string auid = by.who.account;
  Enter(by, room.battle + 1);
  for (Seat& seat : room.seats)  // who still looks at the result isn't ready for the next battle
    if (seat.battle != by.battle && !seat.bot && !seat.host) seat.status = Seat::Preparing;
  if (!GoOn(room) && Deserted(room))
    for (Seat& seat : room.seats)
      if (seat.online == Seat::Away) Miss(room, seat);
  room.Tell(PlayerEnterNextPrepare, *room.Of(auid), {}, message);
});

}  // namespace

Room::Room(Server& of, std::string code, const RoomKind& of_kind)
    : server(of), kind(of_kind), id(std::move(code)), utoken(Code(32, "0123456789abcdef")) {}

Seat* Room::Of(const std::string& auid) {
  const auto found =
      std::ranges::find_if(seats, [&](const Seat& seat) { return !seat.bot && seat.who.account == auid; });
  return found == seats.end() ? nullptr : &*found;
}

const Request& Room::Host() const {
  const auto host = std::ranges::find_if(seats, [](const Seat& seat) { return seat.host && !seat.bot; });
  return (host == seats.end() ? std::ranges::find(seats, false, &Seat::bot) : host)->who;
}

// Whoever comes to a room of one side sings for it, on the first free place.
static void TakeSide(const Room& room, Seat& seat) {
  const auto wish = static_cast<int>(room.created["faction"].Int());
  seat.faction = room.seats.empty() ? (wish < 0 ? static_cast<int>(Dice()() % 2) : wish) : room.seats[0].faction;
  for (seat.position = 0; std::ranges::count(room.seats, seat.position, &Seat::position) > 0;) ++*seat.position;
}

Seat* Room::Sit(Json user, const Request* who) {
  Seat seat{.user = std::move(user), .host = seats.empty(), .bot = !who, .battle = battle};
  if (who) seat.who = *who;
  if (seat.host) seat.status = Seat::Ready;
  if (!matched && created["faction"].IsNumber()) TakeSide(*this, seat);
  seats.push_back(std::move(seat));
  return &seats.back();
}

Json Room::Picture(const Seat& to) const {
  Json players = Json::Array{};
  for (const Seat& seat : seats) players.Add(PlayerOf(*this, seat, to));
  return Json::Object{{"id", id},     {"battle_id", to.battle}, {"utoken", utoken}, {"stage_type", 1},
                      {"rank", rank}, {"players", players},     {"decors", decors}};
}

void Room::Tell(Seat& to, WSMessageType type, const Seat& by, Json detail, const Json& asked) {
  const auto socket = to.socket.lock();
  if (!socket) return;
  if (detail.IsNull()) detail = Json::Object{};
  detail.Set("player_id", by.Id()).Set("auid", by.user["auid"]);
  const bool changes_nothing = type == SyncTime || type == PingUpload || type == SendEmoticon;
  socket->Send(Json::Object{{"client_id", asked["client_id"]},
                            {"auid", by.user["auid"]},
                            {"player_id", by.Id()},
                            {"token", id},
                            {"type", static_cast<int>(type)},
                            {"payload", Json::Object{{"room", changes_nothing ? Json() : Picture(to)},
                                                     {"event_detail", std::move(detail)}}}});
}
void Room::Tell(WSMessageType type, const Seat& by, Json detail, const Json& asked) {
  for (Seat& seat : seats) Tell(seat, type, by, detail, asked);
}

size_t Room::Seats() const { return matched || kind.guests == 0 ? kind.seats : kind.guests; }

bool Room::Over() const {
  return playing && std::ranges::all_of(seats, [](const Seat& seat) {
           return seat.bot || seat.online == Seat::Left || !seat.result.IsNull();
         });
}

void Room::TellResults(const Seat& by) {
  if (!Over()) return;
  if (const auto settle = std::exchange(ends, nullptr)) settle(*this);
  for (Seat& seat : seats)
    if (!seat.bot && seat.outcome.IsNull() && seat.online != Seat::Left && seat.battle == battle) {  // he has sung
      seat.outcome = kind.ends(*this, seat);
      AddCoinRound(*this, seat, seat.outcome);
    }
  for (Seat& seat : seats) Tell(seat, GameResult, by, seat.outcome);
}

void Room::Announce(GlobalMessage word) {
  constexpr double kAgain[] = {0, 0.1, 0.3};  // s, as datagrams get lost
  word.id = ++told;
  const std::string datagram = WriteDatagram({.token = utoken, .type = Datagram::Global, .global = {word}});
  for (const double after : kAgain) Later(*this, after, [=](Room& there) { Relay(there.server, datagram); });
}

void Room::Begin(const Seat& by, const Json& asked) {
  playing = true;
  start = 0;
  acted.clear();
  referee = {};
  const std::string first = by.Id();
  kind.cast(*this);
  OpenRelay(server, utoken);
  for (Seat& seat : seats)
    if (!seat.bot)
      Tell(seat, RoomHostStart, *std::ranges::find(seats, first, &Seat::Id), Beginning(*this, seat), asked);
}

// Two play the same song, each his side of it.
static void CastDuel(Room& room) {
  auto& seats = room.seats;
  const std::string sid = SongFor(room.rank);
  const Seat& person = *std::ranges::find(seats, false, &Seat::bot);
  for (Seat& seat : seats) {
    seat.progress = 0;
    seat.place = 2;
    seat.result = {};
    seat.stage = platform::WriteJson(StageOf(seat.bot ? person.who : seat.who, sid));
    seat.stage.Set("play_type", &seat == &seats[0] ? 1 : 2);
  }
  if (SlaysGod(room)) BringRounds(room);
}
static Json BeginDuel(const Room& room, const Seat&) {
  return Json::Object{{"udp_server", SocketInfo(room.server)["udp_server"]},
                      {"ping_config", Json::Object{{"ip", "127.0.0.1"},
                                                   {"interval", 1500},
                                                   {"high_latency_threshold", 300},
                                                   {"other_high_latency_threshold", 2000}}},
                      {"is_centralized", false}};
}
const RoomKind kTwo{"room",    AppLocation::VSPrivateRoom,
                    2,         2,
                    nullptr,   CastDuel,
                    BeginDuel, [](Room&, Seat&) { return Json(Json::Object{}); }};

void Room::Leave(const std::string& auid, WSMessageType type) {
  const auto keep = shared_from_this();
  const auto found =
      std::ranges::find_if(seats, [&](const Seat& seat) { return !seat.bot && seat.who.account == auid; });
  if (found == seats.end()) return;
  const bool singing = playing && (start || kind.role);  // two who load both go back; more begin without him
  found->online = Seat::Left;
  found->socket.reset();
  const Seat gone = *found;
  if (!playing) seats.erase(found);  // else his seat stays until the end
  const bool empty =
      std::ranges::none_of(seats, [](const Seat& seat) { return !seat.bot && seat.online != Seat::Left; });
  if (empty || (gone.host && !singing && !matched)) return Dissolve();
  if (!playing) FindHost(*this);
  const Json detail = playing && kind.left ? kind.left(*this, gone) : Json();
  const bool goes_on = GoOn(*this);  // he was the last who looked at the result
  Tell(type, gone, detail);
  if (goes_on) return;
  if (!playing) return CallAnyBot(*this);
  if (kind.role) StartIfLoaded(*this);
  TellResults(gone);
}

void Room::Dissolve() {
  const auto keep = shared_from_this();
  if (!seats.empty()) Tell(RoomDismiss, seats[0]);
  CloseRelay(server, utoken);
  server.Common().Of<Rooms>().all.erase(id);
}

void Later(Room& room, double seconds, std::function<void(Room&)> action) {
  room.server.Live().After(seconds, [weak = room.weak_from_this(), action = std::move(action)] {
    if (const auto still = weak.lock(); still && Find(still->server, still->id)) action(*still);
  });
}

void CallBot(Room& room, double seconds, const std::string& name) {
  Later(room, seconds, [name](Room& there) {
    if (there.seats.size() >= there.Seats() || there.playing || there.duel) return;
    std::string who = name;
    while (std::ranges::find(there.seats, "bot-" + who, &Seat::Id) != there.seats.end()) who = AnyBot(there);
    Seat& bot = *there.Sit(BotUser(there.Host(), who), nullptr);
    there.Tell(PlayerJoin, bot);
    BotsGetReady(there);
    CallAnyBot(there);
  });
}

Room& Rooms::Open(Server& server, const std::string& kind) {
  std::string id;
  do id = Code(kCodeLength, "ABCDEFGHJKLMNPQRSTUVWXYZ23456789");
  while (all.contains(id));
  return *(all[id] = std::make_shared<Room>(server, id, *RoomKind::Find(kind)));
}

Room* Rooms::Of(const std::string& auid) {
  for (const auto& [id, room] : all)
    if (const Seat* seat = room->Of(auid); seat && seat->online != Seat::Left) return room.get();
  return nullptr;
}

Room& Rooms::HostedBy(const Request& guest, const std::string& bot, const std::string& of_kind) {
  for (const auto& [id, room] : all)
    if (!room->seats.empty() && room->seats[0].host && room->seats[0].Id() == "bot-" + bot) return *room;
  Room& room = Open(*guest.server, of_kind);
  room.rank = RankOf(guest).Rank;
  room.Sit(BotUser(guest, bot), nullptr);
  return room;
}

Json SocketInfo(Server& server, const std::string& query) {
  return Json::Object{{"ws_url", server.SocketOrigin() + "/ws/room" + query},
                      {"udp_server", Json::Object{{"ip", "127.0.0.1"}, {"port", server.Live().DatagramPort()}}},
                      {"sync_timeout", 500}};
}

}  // namespace game::devserver
