#include "devserver/rooms.h"

#include <algorithm>
#include <random>

#include "devserver/called_gods.h"
#include "devserver/coins.h"
#include "devserver/datagrams.h"
#include "devserver/factions.h"
#include "devserver/friends.h"
#include "devserver/guild.h"
#include "devserver/listener.h"
#include "devserver/live_singers.h"
#include "devserver/people.h"
#include "devserver/season.h"
#include "platform/run/time.h"
#include "realtime/datagram.h"

namespace game::devserver {
namespace {

constexpr int kCodeLength = 6;
constexpr double kLonely = 6, kGetsReady = 1;  // s until a bot comes, is ready
constexpr int64_t kUntilStart = 2500;          // ms from the last load

std::mt19937& Dice() {
  static std::mt19937 dice{std::random_device{}()};
  return dice;
}

std::string Code(int length, std::string_view letters) {
  std::string code;
  for (int i = 0; i < length; ++i) code += letters[Dice()() % letters.size()];
  return code;
}

}  // namespace

// --- who sits in it ---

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

size_t Room::Seats() const { return matched || kind.guests == 0 ? kind.seats : kind.guests; }

// --- what they are told ---

// For which side of the season he sings; 0 before he knows his song.
static int WorldFactionOf(const Seat& seat) {
  return seat.stage.IsNull() ? 0 : FactionOf(PlayType(seat.stage["play_type"].Int()));
}

// As 1v1 rooms tell their players.
static Json FlatPlayer(const Seat& seat, Json card) {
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
static Json PlayerOf(const Room& room, const Seat& seat, const Seat& whom) {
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

void Room::Announce(GlobalMessage word) {
  constexpr double kAgain[] = {0, 0.1, 0.3};  // s, as datagrams get lost
  word.id = ++told;
  const std::string datagram = WriteDatagram({.token = utoken, .type = Datagram::Global, .global = {word}});
  for (const double after : kAgain) Later(*this, after, [=](Room& there) { Relay(there.server, datagram); });
}

// --- whom the server plays ---

void Later(Room& room, double seconds, std::function<void(Room&)> action) {
  room.server.Live().After(seconds, [weak = room.weak_from_this(), action = std::move(action)] {
    if (const auto still = weak.lock(); still && still->server.Common().Of<Rooms>().Find(still->id)) action(*still);
  });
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

static void BotsGetReady(Room& room) {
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
static std::string AnyBot(const Room& room) {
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

// --- a battle, from its start to the next one ---

// What the 1040 tells him, and the 1190 once more.
Json Beginning(const Room& room, const Seat& to) {
  Json detail = room.kind.begins(room, to);
  if (!to.summoned_by.empty()) detail.Set("mode_info", CalledTo(room, to));
  return MatchPart::AddAll(room.Host(), {to.stage["sid"].String(), room.kind.key}, std::move(detail));
}

void Room::Begin(const Seat& by, const Json& asked) {
  playing = true;
  start = 0;
  acted.clear();
  referee = {};
  const std::string first = by.Id();
  for (Seat& seat : seats)
    if (!seat.bot) seat.user = UserOf(seat.who);  // he may have changed his team
  kind.cast(*this);
  OpenRelay(server, utoken);
  for (Seat& seat : seats)
    if (!seat.bot)
      Tell(seat, RoomHostStart, *std::ranges::find(seats, first, &Seat::Id), Beginning(*this, seat), asked);
}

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

bool Room::Over() const {
  return playing && std::ranges::all_of(seats, [](const Seat& seat) {
           return seat.bot || seat.online == Seat::Left || !seat.result.IsNull();
         });
}

void Room::TellResults(const Seat& by) {
  if (!Over()) return;
  server.AtItsEnd([room = shared_from_this(), before = seats, settles = ends](bool kept) {
    if (kept) return;  // else whoever asks again gets his prizes then
    room->seats = before;
    room->ends = settles;
  });
  if (const auto settle = std::exchange(ends, nullptr)) settle(*this);
  for (Seat& seat : seats)
    if (!seat.bot && seat.outcome.IsNull() && seat.online != Seat::Left && seat.battle == battle) {  // he has sung
      seat.outcome = kind.ends(*this, seat);
      AddCoinRound(*this, seat, seat.outcome);
    }
  for (Seat& seat : seats) Tell(seat, GameResult, by, seat.outcome);
}

void Enter(Seat& seat, int battle) {
  seat.battle = battle;
  seat.progress = 0;
  seat.place = 1;
  seat.status = seat.host ? Seat::Ready : Seat::Preparing;
}

// Of a room whose host has left a battle the next player becomes it.
static void FindHost(Room& room) {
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

// The next battle is prepared once nobody sings in this one, or looks at its result.
bool GoOn(Room& room) {
  const int next = room.battle + 1;
  const auto goes_on = [&](const Seat& s) { return s.bot || s.online == Seat::Left || s.battle == next; };
  if (!room.playing || !std::ranges::all_of(room.seats, goes_on)) return false;
  Prepare(room, next);
  return true;
}

// --- out ---

void Room::Leave(const std::string& auid, WSMessageType type) {
  const auto keep = shared_from_this();
  const auto found =
      std::ranges::find_if(seats, [&](const Seat& seat) { return !seat.bot && seat.who.account == auid; });
  if (found == seats.end() || found->online == Seat::Left) return;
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

// --- all of them ---

Room& Rooms::Open(Server& server, const std::string& kind) {
  std::string id;
  do id = Code(kCodeLength, "ABCDEFGHJKLMNPQRSTUVWXYZ23456789");
  while (all.contains(id));
  return *(all[id] = std::make_shared<Room>(server, id, *RoomKind::Find(kind)));
}

std::shared_ptr<Room> Rooms::Find(const std::string& id) {
  const auto found = all.find(id);
  return found == all.end() ? nullptr : found->second;
}

Room* Rooms::Of(const std::string& auid) {
  for (const auto& [id, room] : all)
    if (const Seat* seat = room->Of(auid); seat && seat->online != Seat::Left) return room.get();
  return nullptr;
}

// His game has left the old one already, unless it runs on another device.
void Rooms::Free(const Request& player) {
  Room* room = Of(player.account);
  if (!room) return;
  if (const auto other = room->Of(player.account)->socket.lock()) TurnAway(*other);
  room->Leave(player.account, PlayerExit);
}

Room* Rooms::WithBot(const std::string& id) {
  for (const auto& [code, room] : all) {
    const auto sits = [&](const Seat& seat) { return seat.Id() == id && seat.process.empty(); };  // and is no record
    if (std::ranges::any_of(room->seats, sits) && std::ranges::count(room->seats, false, &Seat::bot) > 0)
      return room.get();
  }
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
