// What is said on the sockets of rooms, and who is at their other ends.

#include <algorithm>

#include "devserver/home_socket.h"
#include "devserver/people.h"
#include "devserver/rooms.h"
#include "devserver/songs.h"
#include "devserver/strict.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

constexpr double kAnswers = 1.5;                   // s until a bot says something back
constexpr double kPatience = 20, kAfterSong = 15;  // s until the absent is out; when others wait for points
constexpr double kReturns = 60;                    // when nobody does, as long as his game tries to come back
constexpr double kSearches = 2, kMeets = 5;        // s until a search ends; with somebody else around

WSMessageType TypeOf(const Json& message) { return WSMessageType(message["type"].Int()); }

// Whoever speaks on a room's socket, and where. None for a room that is gone.
struct Speaker {
  explicit Speaker(Socket& socket) : account(socket.opened.account) {
    const std::string duel = socket.opened.Query("duel");
    room = socket.opened.Common<Rooms>().Find(duel.empty() ? socket.opened.Query("room_id") : duel);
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

void Miss(Room& room, Seat& absent);

const Messages opened("/ws/room", Messages::kOpened, [](Socket& socket, const Json&) {
  const Speaker by(socket);
  if (!by) {
    TurnAway(socket);
    return socket.Close();
  }
  Room& room = *by.room;
  Seat& seat = *by.seat;
  const bool returns = seat.online != Seat::Here;  // also after the others have given him up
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
    enum Place { Prepares = 1, Loads, Plays, SeesResult, Searches };
    const Place place = room.searching  ? Searches
                        : !room.playing ? Prepares
                        : room.Over()   ? SeesResult
                        : room.start    ? Plays
                                        : Loads;
    if (place == SeesResult) detail = seat.outcome;
    if (place == Loads || place == Plays) detail = Beginning(room, seat).Set("loading_info", loaded);
    detail.Set("game_location", static_cast<int>(place));
  }
  if (room.start) detail.Set("start_ts", room.start).Set("is_centralized", Referee::Judges(room));
  room.Tell(seat, PlayerRejoin, seat, detail);
  for (Seat& other : room.seats) {
    if (&other != &seat) room.Tell(other, PlayerNetRecover, seat);
    if (other.online == Seat::Away) Miss(room, other);  // now somebody waits for him
  }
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
  const bool others = std::ranges::any_of(room.seats, [](const Seat& s) { return !s.bot && s.online == Seat::Here; });
  const double after = others ? kAfterSong : kReturns;
  const double patience = sings ? std::max(LeftOfSong(room), 0.) + after : kPatience;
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
  if (by.outcome.IsNull()) room.TellResults(by);  // it couldn't be kept before
  else if (room.Over()) room.Tell(by, GameResult, by, by.outcome);
});

void Restart(Room& room, Seat& by, const Json& message) {
  const std::string auid = by.who.account;
  Prepare(room, room.battle + 1);
  room.Tell(RoomRestart, *room.Of(auid), {}, message);
}
const Messages restart = On(RoomRestart, Restart);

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

void TurnAway(Socket& socket) {
  const Json gone = Json::Object{{"err_code", 2}, {"msg", "There is no such room."}};
  socket.Send(
      Json::Object{{"type", static_cast<int>(PlayerJoinFail)}, {"payload", Json::Object{{"event_detail", gone}}}});
}

}  // namespace game::devserver
