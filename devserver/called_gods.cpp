#include "devserver/called_gods.h"

#include <algorithm>
#include <map>
#include <random>

#include "devserver/belongings.h"
#include "devserver/control.h"
#include "devserver/home_socket.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/strict.h"
#include "devserver/summon.h"
#include "devserver/team_battles.h"

namespace game::devserver {
namespace {

constexpr const char *kGods[] = {"First Tide", "Last Bell", "Long Echo"}, *kCaller = "Juno";
constexpr double kHelps = 0.25;              // better than who calls him
constexpr double kAsks = 0.3, kFinds = 4;    // s until the pings, and then the battle
constexpr double kRests = 20;                // s after a song, before somebody calls
constexpr int64_t kPause = 30 * kHour / 60;  // between two calls
constexpr WSMessageType kCalls = PlayerReceiveToSummonWaiting, kPings = PlayerReceiveUDPPingRequest,
                        kGoes = PlayerReceiveSwitchToGameWS, kStays = PlayerReceiveShutdownGameWS;

const char* AnyOf(std::span<const char* const> names) {
  static std::mt19937 dice{std::random_device{}()};
  return names[dice() % names.size()];
}

// --- players who are gods ---

struct Waiting {
  std::map<std::string, Request> players;  // by player id
};
struct Called {
  static constexpr const char* kKept = "called";
  int64_t last = 0, hermit_until = 0;
  Periods<int> times;  // that he has come, by season
  void Json(JsonFields& f) { f("last", last)("hermit_until", hermit_until)("times", times); }
};

void Wait(Socket& socket) {
  const std::string player = PlayerId(socket.opened.account);
  Server& server = *socket.opened.server;
  server.Common().Of<Waiting>().players[player] = {.account = socket.opened.account, .server = &server};
  server.Live().After(kAsks, [&server, player] {
    if (server.Common().Of<Waiting>().players.contains(player))
      Say(server, player, kPings, Json::Object{{"udp_servers", Json::Array{SocketInfo(server)["udp_server"]}}});
  });
}

void SendTo(const Room& room, const Request& god) {
  const std::string socket = SocketInfo(room.server, "?duel=" + room.id + "&auid=" + god.account)["ws_url"].String();
  Say(room.server, PlayerId(god.account), kGoes, Json::Object{{"ws_url", socket}});
  ++god.Mine<Called>().times.Of(SeasonOf(god).number);
}
const SeasonPart count([](const Request& request, Json& season) {
  Json record = season["record"];
  record.Set("divinity_display_times", request.Mine<Called>().times.Of(SeasonOf(request).number));
  season.Set("record", record);
});

// Of two who sing against each other nobody settles it, but he shall have something for it.
void Thank(Room& room) {
  for (Seat& seat : room.seats)
    if (!seat.bot && seat.result.IsObject()) {
      const Seat& other = room.seats[&seat == &room.seats[0] ? 1 : 0];
      AddGifts(room, seat, seat.result["score"].Int() > other.will["score"].Int(), seat.result);
    }
}

void Enter(const Request& god) {
  constexpr const char* kKinds[] = {"bossfight", "teamvs", "room", "godslaying"};
  const std::string wish = Setting(god, "summon").String();
  Rooms& rooms = god.Common<Rooms>();
  rooms.Free(god);
  Room& room = rooms.Open(*god.server, wish.empty() ? AnyOf(kKinds) : wish);
  room.duel = true;  // begins once he is there
  if (!room.kind.role) room.ends = Thank;
  room.rank = RankOf(god).Rank;
  const std::string caller = room.Sit(BotUser(god, kCaller), nullptr)->Id();
  room.Sit(UserOf(god), &god)->summoned_by = caller;
  SendTo(room, god);
}

const Messages waits("/ws/home", PlayerSendWaitingToSummon, [](Socket& socket, const Json&) { Wait(socket); });

const Messages replies("/ws/home", PlayerSendSummonReply, [](Socket& socket, const Json& message) {
  enum Reply { Comes = 1, Declines, IsAHermit };
  const int64_t reply = message["payload"]["type"].Int();
  if (reply == Comes) Wait(socket);
  if (reply == IsAHermit) socket.opened.Mine<Called>().hermit_until = SpanOf(socket.opened).end;
  socket.Answer(message, PlayerSendSummonReply);
});

const Messages gives_up("/ws/home", PlayerSendCancelWaitingSummon, [](Socket& socket, const Json& message) {
  socket.opened.Common<Waiting>().players.erase(PlayerId(socket.opened.account));
  socket.Answer(message, PlayerSendCancelWaitingSummon);
});

const Messages pinged("/ws/home", PingUpload, [](Socket& socket, const Json& message) {
  socket.Answer(message, PingUpload, message["payload"]);
  const Request god{.account = socket.opened.account, .server = socket.opened.server};
  if (Setting(god, "summon") == Json("players")) return;
  god.server->Live().After(IsStrict(*god.server) ? 0 : kFinds, [god] {
    if (god.Common<Waiting>().players.erase(PlayerId(god.account)) > 0) Enter(god);
  });
});

const PlayListener is_called([](const Request& request, const CountedPlay&, Json&) {
  Called& mine = request.Mine<Called>();
  const int64_t now = request.Now();
  if (request.Mine<Belongings>().counts["divinity"] <= 0 || now < mine.hermit_until ||
      std::abs(now - mine.last) < kPause)
    return;
  mine.last = now;
  request.server->Live().After(kRests, [server = request.server, player = PlayerId(request.account)] {
    Say(*server, player, kCalls, Json::Object{});
  });
});

}  // namespace

void PayForGod(const Request& caller, int64_t relics) {
  int& mine = caller.Mine<Belongings>().counts["relic"];
  mine -= static_cast<int>(std::min<int64_t>(relics, mine));
}

bool CallGod(Room& room, const Request& caller, int64_t relics) {
  room.begins = nullptr;
  if (relics <= 0 || caller.Mine<Belongings>().counts["relic"] < relics) return false;
  room.begins = [by = caller.account, relics](Room& there) {
    const Seat* seat = there.Of(by);
    if (seat && seat->online != Seat::Left && seat->battle == there.battle) PayForGod(seat->who, relics);
  };
  return true;
}

Seat& SeatGod(Room& room, const Seat& caller, const std::string& sid, PlayType side, int64_t relics) {
  const std::string by = caller.Id();
  const double skill = SkillAt(HeightOf(caller.who)) + (relics > 1 ? 2 : 1) * kHelps;
  Seat& god = SeatRecorded(room, sid, side, AnyOf(kGods), std::min(skill, 0.95));
  god.summoned_by = by;
  return god;
}

void SitGod(Room& room, const Seat& caller) {
  const std::string by = caller.Id();
  auto& waiting = room.server.Common().Of<Waiting>().players;
  std::erase_if(waiting, [&](const auto& entry) { return !IsHere(room.server, entry.first); });
  const auto player = std::ranges::find_if(waiting, [&](const auto& entry) { return entry.first != by; });
  if (player == waiting.end()) {
    room.Sit(BotUser(caller.who, AnyOf(kGods)), nullptr)->summoned_by = by;
    return;
  }
  const Request god = player->second;
  waiting.erase(player);
  room.Sit(UserOf(god), &god)->summoned_by = by;
  SendTo(room, god);
}

void SendGodsBack(Room& room) {
  for (const Seat& seat : room.seats)
    if (!seat.bot && !seat.summoned_by.empty()) Say(room.server, seat.Id(), kStays, Json());
}

bool SlaysGod(const Room& room) {
  return room.kind.app == AppLocation::GuildGodSlaying ||
         (!room.kind.role && room.asked["relics"].Int() == kRelicsToSlay);
}

Json CalledTo(const Room& room, const Seat& god) {
  Json info = Json::Object{{"app_location", static_cast<int>(room.kind.role ? room.kind.app : AppLocation::VSBattle)}};
  if (!room.kind.role) info.Set("vs", Json::Object{{"is_god_slaying", SlaysGod(room)}});
  if (god.faction)
    info.Set("team_vs",
             Json::Object{{"season_id", SeasonOf(god.who).id}, {"period_id", room.id}, {"faction", *god.faction}});
  return info;
}

// Who has called him gets something, and so does whoever has helped to sing him to sleep.
void AddGifts(const Room& room, const Seat& to, bool won, Json& result) {
  const bool called = SlaysGod(room) ? to.summoned_by.empty()
                                     : std::ranges::find(room.seats, to.Id(), &Seat::summoned_by) != room.seats.end();
  if (!called && to.summoned_by.empty()) return;
  Rewards gifts;
  if (!called) gifts = {Prize(to.who, won ? "divinity 20" : "divinity 5")};
  else if (won) gifts = {Prize(to.who, "diamond 20"), Prize(to.who, "relic 1")};
  if (!gifts.empty()) {
    const char* text = called ? "The god has left you something." : "They were glad that you came.";
    result.Set("summon_rewards", Json::Array{Json::Object{{"description", text}, {"rewards", Give(to.who, gifts)}}});
  }
  result.Set("relics", to.who.Mine<Belongings>().counts["relic"]);
}

}  // namespace game::devserver
