// Hundred Horns: comes up once a week, and nine singers together can make it listen. In every second week the nine have
// classes, and the boss has HP. The setting "worldboss" brings it now: "normal" or "classes"; "closed" sends it away; "instrument"
// is the host's class.

#include <algorithm>

#include "devserver/coins.h"
#include "devserver/control.h"
#include "devserver/friends.h"
#include "devserver/guild.h"
#include "devserver/ladder.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "devserver/team_battles.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

constexpr const char *kBoss = "hundred_horns", *kName = "Hundred Horns";
constexpr int64_t kComes = 4 * kDay;  // from a week's start
constexpr size_t kSingers = 9;
constexpr int kPlays = 1000, kRewards = 3;  // in a period; nobody sings so often
constexpr int kFirstPrize = 60;             // diamonds; a half for the second, a third for the third
constexpr int kBossHp = 800, kOurHp = 100;
constexpr double kLeastSkill = 0.5;
constexpr int64_t kRest = 5000;  // ms after a song

struct Week {  // songs with the own guild take nothing from those with strangers
  int plays = 0, rewards = 0, guild_rewards = 0, best = 0;
  void Json(JsonFields& f) { f("plays", plays)("rewards", rewards)("guild_rewards", guild_rewards)("best", best); }
};
struct Reef {
  static constexpr const char* kKept = "world_boss";
  Periods<Week> weeks;
  void Json(JsonFields& f) { f("weeks", weeks); }
};
Week& WeekOf(const Request& request, int64_t week) { return request.Mine<Reef>().weeks.Of(week); }
Week& WeekOf(const Request& request) { return WeekOf(request, SpanOf(request, kWeek).number); }

std::string Wish(const Request& request) { return Setting(request, "worldboss").String(); }
bool HasClasses(const Request& request, int64_t week) {
  return Wish(request).empty() ? week % 2 == 1 : Wish(request) == "classes";
}
int64_t Start(const Request& request) { return SpanOf(request, kWeek).start + kComes; }
int64_t End(const Request& request) { return SpanOf(request, kWeek).end; }
bool IsThere(const Request& request) {
  return Wish(request).empty() ? request.Now() >= Start(request) : Wish(request) != "closed";
}
bool IsOpen(const Request& request) {  // a guild sings as often as it likes, and on until the next one comes
  const bool with_strangers = request.path.ends_with("/match");
  return !with_strangers || (IsThere(request) && WeekOf(request).plays < kPlays);
}
std::string PeriodOf(int64_t week) { return "horns" + std::to_string(week); }
int64_t LatestWeek(const Request& request) {  // until one comes the last one's boards show, and its guilds sing on
  return SpanOf(request, kWeek).number - (IsThere(request) ? 0 : 1);
}

Json Receives(const Request& request, int taken) {
  return Json::Object{{"current", kRewards - taken}, {"max", kRewards}, {"next_ts", End(request)}};
}

const SeasonPart entry([](const Request& request, Json& season) {
  const Json boss = platform::WriteJson(FigureOf(request, kName));
  const auto period = [&](int64_t week, int64_t start, int64_t end, const Week& sung) {
    return Json::Object{{"id", kBoss},
                        {"period_id", PeriodOf(week)},
                        {"description", "Nine sing, one listens. Light enough lamps, and it falls asleep."},
                        {"description_guild", "Five of your guild are enough to begin."},
                        {"role", boss},
                        {"start_ts", start},
                        {"close_ts", end},
                        {"remaining_plays", kPlays - sung.plays},
                        {"season_id", SeasonOf(request).id},
                        {"highest_diamond", kFirstPrize},
                        {"play_mode", HasClasses(request, week) ? 1 : 0},
                        {"reward_receive", Receives(request, sung.rewards)},
                        {"reward_receive_guild", Receives(request, sung.guild_rewards)},
                        {"min_rank", static_cast<int>(Ranks::Bronze)}};
  };
  const int64_t start = IsThere(request) ? std::min(Start(request), request.Now() - 1) : Start(request);
  const int64_t next = Wish(request) == "closed" ? request.Now() + kDay : start;
  const int64_t week = SpanOf(request, kWeek).number;
  constexpr int64_t kLater = kWeek * kDay;
  Json periods = Json::Array{};
  if (const int64_t last = LatestWeek(request); last < week)
    periods.Add(period(last, Start(request) - kLater, End(request) - kLater, WeekOf(request, last)));
  periods.Add(period(week, next, End(request), WeekOf(request)));
  periods.Add(period(week + 1, Start(request) + kLater, End(request) + kLater, {}));
  season.Set("world_boss_entry", periods);
});

struct Strength {  // of both sides, in the mode with classes
  int boss = kBossHp, singers = kOurHp;
};
Strength StrengthOf(const Room& room) {
  return {static_cast<int>(room.battle_info["boss_hp"].Int()), static_cast<int>(room.battle_info["bf_hp"].Int())};
}

void Cast(Room& room) {
  const Request host = room.Host();
  const int64_t week = LatestWeek(host);
  const bool classes = HasClasses(host, week);
  const std::string sid = SongFor(room.rank, kName);
  while (room.seats.size() < kSingers)  // from fair to very good
    SeatRecorded(room, sid, PlayType::Bf, nullptr, kLeastSkill + 0.05 * static_cast<double>(room.seats.size()));
  int64_t to_beat = 0;
  const size_t first =
      static_cast<size_t>(Setting(host, "instrument").Int(WeekOf(host).plays + room.battle));  // each play another
  for (size_t i = 0; i < room.seats.size(); ++i) {
    Seat& seat = room.seats[i];
    seat.stage = platform::WriteJson(StageOf(host, sid));
    seat.stage.Set("play_type", static_cast<int>(PlayType::Bf));
    seat.position = static_cast<int>(i);
    if (classes) {
      seat.player_class = static_cast<int>((i + first + 2) % 3) + 1;
      seat.stage.Set("beatmap", platform::WriteJson(MarkedChart(host, sid, kHotAndGuarded)));
    }
    if (seat.bot) to_beat += ScoreOf(seat);
    else seat.progress = 0, to_beat += FairShare(room, seat, sid);
  }
  BringRounds(room);
  room.battle_info =
      Json::Object{{"week", week}, {"classes", classes}, {"to_beat", to_beat}, {"boss_hp", kBossHp}, {"bf_hp", kOurHp}};
}

Json Conditions(const Room& room) {
  constexpr int kTotal = 2, kSurvive = 3, kSlain = 4;
  if (!room.battle_info["classes"].Bool())
    return Json::Array{Json::Object{{"type", kTotal}, {"value", room.battle_info["to_beat"]}}};
  return Json::Array{Json::Object{{"type", kSlain}, {"value", kBossHp}},
                     Json::Object{{"type", kSurvive}, {"value", 1}}};
}

// Whoever has left is asked for nothing.
Json Left(Room& room, const Seat& gone) {
  room.battle_info.Set("to_beat",
                       room.battle_info["to_beat"].Int() - FairShare(room, gone, gone.stage["sid"].String()));
  return Json::Object{{"win_conditions", Conditions(room)}};
}

Json Begins(const Room& room, const Seat&) {
  const Strength now = StrengthOf(room);
  const Json health = Json::Object{{"bf_hp", now.singers}, {"bf_max_hp", kOurHp}, {"boss_hp", now.boss}};
  Json detail =
      Json::Object{{"match_ts", room.server.Now()},
                   {"world_boss", Json::Object{{"boss", platform::WriteJson(FigureOf(room.Host(), kName))},
                                               {"win_conditions", Conditions(room)},
                                               {"health_info", room.battle_info["classes"].Bool() ? health : Json()}}}};
  const bool live = SomebodyElseIsLive(room) || room.battle_info["classes"].Bool();  // the server tells the HP
  return live ? detail.Set("udp_server", SocketInfo(room.server)["udp_server"]) : detail;
}

// --- instruments ---

enum Event { None, WeGain, WeLose, BossGains, BossLoses };
enum Cause { Burnt, Unguarded, Mended, Struck, Guarded };

void Change(Room& room, const std::string& by, int event, int cause, int boss, int singers) {
  constexpr int kHp = 1;
  const Strength before = StrengthOf(room);
  const Strength now{std::clamp(before.boss + boss, 0, kBossHp), std::clamp(before.singers + singers, 0, kOurHp)};
  room.battle_info.Set("boss_hp", now.boss).Set("bf_hp", now.singers);
  room.Announce(
      {.type = kHp, .bf_hp = now.singers, .boss_hp = now.boss, .event_type = event, .cause = cause, .player = by});
}

void Acts(Room& room, const std::string& player, const ActionEvent& what) {
  constexpr int kHeal = 30, kBurn = 18, kBlow = 12;
  if (!room.battle_info["classes"].Bool()) return;
  const int singers = what.type == WeGain ? kHeal : what.type == WeLose ? -kBurn : 0;
  Change(room, player, what.type, what.cause, what.type == BossLoses ? -kBlow : 0, singers);
}

// Whom the server plays use their instruments in turns, and now and then one gets burnt. Without the player that is not
// enough. Each turn tells how much breath is left, so that nobody misses it for long.
void TakeTurn(Room& room, int64_t start, size_t turn) {
  constexpr int kHeal = 8, kBurn = 11, kBlow = 30;
  constexpr size_t kBurns = 3;  // every so many turns
  constexpr double kTurn = 2;   // s
  const int64_t sung = platform::UnixTimeMs() - start - room.music;
  if (room.start != start || sung > SongOf(room.seats[0].stage["sid"].String())->length + kRest) return;
  std::vector<const Seat*> recorded;
  for (const Seat& seat : room.seats)
    if (seat.bot) recorded.push_back(&seat);
  const Seat* by = sung > 0 && !recorded.empty() ? recorded[turn % recorded.size()] : nullptr;
  const int instrument = by ? by->player_class.value_or(0) : 0;
  enum { Bell = 1, Flute, Drum };
  if (by && turn % kBurns == 0) Change(room, by->Id(), WeLose, Burnt, 0, -kBurn);
  else if (instrument == Drum) Change(room, by->Id(), BossLoses, Struck, -kBlow, 0);
  else if (instrument == Flute && StrengthOf(room).singers > 0) Change(room, by->Id(), WeGain, Mended, 0, kHeal);
  else if (instrument == Bell) Change(room, by->Id(), None, Guarded, 0, 0);
  else Change(room, "", None, -1, 0, 0);
  Later(room, kTurn, [=](Room& there) { TakeTurn(there, start, turn + 1); });
}
void Sings(Room& room) {
  if (room.battle_info["classes"].Bool()) TakeTurn(room, room.start, 1);
}

Json Ends(Room& room, Seat& to) {
  const Strength now = StrengthOf(room);
  const bool total = SumOf(room, PlayType::Bf) >= room.battle_info["to_beat"].Int();
  const Json met = room.battle_info["classes"].Bool() ? Json::Array{now.boss == 0 ? 1 : 0, now.singers > 0 ? 1 : 0}
                                                      : Json::Array{total ? 1 : 0};
  const bool won = std::ranges::any_of(met.Items(), [](const Json& condition) { return condition.Int() == 1; });
  Week& mine = to.who.Mine<Reef>().weeks.Of(room.battle_info["week"].Int());  // in which it began
  const bool of_guild = !room.created["guild_id"].String().empty();
  int& rewards = of_guild ? mine.guild_rewards : mine.rewards;
  mine.plays += of_guild ? 0 : 1;
  mine.best = std::max(mine.best, static_cast<int>(ScoreOf(to)));
  Json detail = Json::Object{
      {"scores", Scores(room)}, {"result", won ? 2 : 0}, {"condition_meet", met}, {"likes", Likes(room, to)}};
  const auto better =
      std::ranges::count_if(room.seats, [&](const Seat& other) { return ScoreOf(other) > ScoreOf(to); });
  const bool pays = won && rewards < kRewards;
  rewards += pays;
  return detail.Set("rewards", PayOut(room, to, won, pays ? kFirstPrize / static_cast<int>(better + 1) : 0));
}

const RoomKind kWorldBoss{"worldboss",  AppLocation::VSWorldBoss,
                          kSingers,     5,
                          "boss_fight", Cast,
                          Begins,       Ends,
                          nullptr,      0,
                          IsOpen,       Acts,
                          Left,         Sings,
                          kLeastSkill};

// --- boards ---

struct Place {
  std::string id;
  int score = 0;
};
std::vector<Place> Sorted(std::vector<Place> places) {
  std::ranges::stable_sort(places, std::greater(), &Place::score);
  return places;
}
Json Info(const Place& place, size_t rank) {
  return place.score > 0 ? Json::Object{{"score", place.score}, {"rank", rank}} : Json::Object{{"percent", 90.0}};
}

// All who have sung in the period that is asked for, and the server's own.
std::vector<Place> Singers(const Request& request) {
  const int64_t now = SpanOf(request, kWeek).number;
  const int64_t week = request.Query("period_id") == PeriodOf(now - 1) ? now - 1 : now;
  std::vector<Place> places;
  for (const char* name : kBots)
    places.push_back(
        {std::string("bot-") + name, static_cast<int>(1500 + std::hash<std::string>()(name + PeriodOf(week)) % 4000)});
  for (const std::string& id : PlayerIds(*request.server))
    if (const int best = WeekOf(*PlayerOf(*request.server, id), week).best; best > 0) places.push_back({id, best});
  return Sorted(std::move(places));
}

Json Board(const Request& request, Json items, Json me) {
  return Json::Object{{"id", request.Query("id")},
                      {"description", "Only your best song counts."},
                      {"me", std::move(me)},
                      {"items", std::move(items)},
                      {"min_required_score", 1},
                      {"update_time", request.Now()},
                      {"timezone", TimeZoneOf(request)}};
}

const Route board("GET", "/korvandel/battle/worldboss/leaderboard", [](const Request& request) {
  Json items = Json::Array{}, me;
  const auto row = [&](const Place& place, size_t rank) {
    const Json card = platform::WriteJson(CardOf(request, place.id));
    return Json::Object{{"user", card["user"]},
                        {"rank_info", card["rank_info"]},
                        {"guild", card["guild"]},
                        {"leader_info", Info(place, rank)}};
  };
  for (const Place& place : Singers(request)) {
    items.Add(row(place, items.Items().size() + 1));
    if (place.id == PlayerId(request.account)) me = items.Items().back();
  }
  return Ok(Board(request, items, me.IsNull() ? row({PlayerId(request.account)}, 0) : me));
});

const Route guilds("GET", "/korvandel/battle/worldboss/leaderboard/guild", [](const Request& request) {
  std::map<std::string, Place> sums;
  std::map<std::string, std::string> names;
  for (const Place& place : Singers(request)) {
    const auto guild = GuildOf(request, place.id);
    if (!guild) continue;
    names[guild->GuildID] = guild->GuildName;
    sums[guild->GuildID].score += place.score;
  }
  const auto row = [&](const std::string& id, const std::string& name, Json info) {
    return Json::Object{
        {"guild_id", id}, {"guild_name", name}, {"guild_level", LevelOfGuild(request, id)}, {"leader_info", info}};
  };
  std::vector<Place> places;
  for (const auto& [id, sum] : sums) places.push_back({id, sum.score});
  Json items = Json::Array{}, me;
  const auto mine = GuildOf(request, PlayerId(request.account));
  if (mine) me = row(mine->GuildID, mine->GuildName, Info({}, 0));  // who has no guild is offered to find one
  for (const Place& place : Sorted(std::move(places))) {
    items.Add(row(place.id, names[place.id], Info(place, items.Items().size() + 1)));
    if (mine && mine->GuildID == place.id) me = items.Items().back();
  }
  return Ok(Board(request, items, me));
});

}  // namespace
}  // namespace game::devserver
