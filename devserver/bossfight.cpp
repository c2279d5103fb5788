// Three players against one of the week's bosses, whom the computer sings. Seats that nobody has taken go to recorded
// players. In an assault the host is the boss, and three others sing against him. Three of a guild call a god, and sing him
// to sleep.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/called_gods.h"
#include "devserver/coins.h"
#include "devserver/collections.h"
#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/festival.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "devserver/summon.h"
#include "devserver/task_chains.h"
#include "devserver/team_battles.h"

namespace game::devserver {
namespace {

constexpr size_t kPlayers = 3;
constexpr const char* kCollection = "bosses";

// Each week has a boss of its own and two who sing elsewhere, too.
constexpr const char* kWeeks[][3] = {{"Late Ferry", "Odda Horn", "Mira"},
                                     {"Lost Property", "Gelo", "Oto Fields"},
                                     {"Grand Curtain", "Halla Beam", "Volt Kestrel"},
                                     {"Iron Heron", "The Lull", "Odda Horn"}};
constexpr const char* kFirstWin = "diamond 50";

// They come to the feast, too, and stay as long as it lasts.
constexpr const char *kFeast = "lantern_bosses", *kOfFeast[] = {"Stray Lantern", "Paper Moon"};
constexpr const char* kFeastWin = "decor spare_moon";
const char* FirstWin(const std::string& name) { return name == "Paper Moon" ? kFeastWin : kFirstWin; }

const TaskChain kWins{"assault_win",
                      "Win as the boss",
                      Counts::MatchesWon,
                      {{1, "diamond 20"}, {5, "shield 1"}, {15, "ticket 1"}, {30, "diamond 150"}}};
const TaskChain kRounds{
    "assault_round", "Sing as the boss", Counts::Matches, {{1, "diamond 5"}, {3, "diamond 10"}, {6, "booster 1"}}};

struct Bosses {
  static constexpr const char* kKept = "bosses";
  std::map<std::string, int> won;  // by name
  std::map<std::string, bool> claimed;
  Periods<Progress> seasons, weeks;  // as the boss
  void Json(JsonFields& f) { f("won", won)("claimed", claimed)("seasons", seasons)("weeks", weeks); }
  Progress& Season(const Request& request) { return Present(request, seasons, SeasonOf(request).number, kWins); }
  Progress& Week(const Request& request) { return Present(request, weeks, SpanOf(request, kWeek).number, kRounds); }
};

// Of this week. Some have yet to be drawn.
std::vector<std::string> BossesOf(const Request& request) {
  std::vector<std::string> names;
  for (const char* name : kWeeks[static_cast<size_t>(SpanOf(request, kWeek).number) % std::size(kWeeks)])
    if (HasFigure(name)) names.emplace_back(name);
  if (FestivalRuns(request)) names = {kOfFeast[0], kOfFeast[1], names.front()};
  return names;
}

int64_t EndOfWeek(const Request& request) { return SpanOf(request, kWeek).end; }
bool Open(const Request& request) { return Setting(request, "bossfight").String() != "closed"; }

Json Round(const Request& request) {
  Json bosses = Json::Array{};
  for (const std::string& name : BossesOf(request)) bosses.Add(platform::WriteJson(FigureOf(request, name)));
  Bosses& mine = request.Mine<Bosses>();
  const Json assault =
      Json::Object{{"round_task_reset_ts", EndOfWeek(request)},
                   {"win_tasks", platform::WriteJson(Describe(request, mine.Season(request), kWins))},
                   {"round_tasks", platform::WriteJson(Describe(request, mine.Week(request), kRounds))},
                   {"description", "Be the boss for one song. Three others sing against you."}};
  return Json::Object{
      {"boss_fight",
       Json::Object{{"description", "Three sing together. Get the points that the boss asks for, and you win."},
                    {"bosses", bosses},
                    {"boss_assault", assault},
                    {"refresh_ts", EndOfWeek(request)}}}};
}
const Route info("POST", "/korvandel/battle/bossfight/info", [](const Request& request) { return Ok(Round(request)); });

bool IsGod(const Seat& seat) { return !seat.summoned_by.empty(); }
bool IsBoss(const Seat& seat) { return SideOf(seat) == PlayType::Boss; }
bool HasBoss(const Room& room) { return std::ranges::any_of(room.seats, IsBoss); }

// The setting "boss" chooses who is the boss: "me", or "bot", who sings in the computer's place.
void Cast(Room& room) {
  const Request host = room.Host();
  const std::vector<std::string> bosses = BossesOf(host);
  const std::string boss = bosses[static_cast<size_t>(room.battle) % bosses.size()];
  const std::string sid = SongFor(room.rank, SlaysGod(room) ? "" : boss);
  const std::string wish = SlaysGod(room) ? "" : Setting(host, "boss").String();
  const bool assault = room.asked["boss_assault"].Int() == 1 || wish == "me";
  const auto singers = [&] { return room.seats.size() - std::ranges::count_if(room.seats, IsGod); };
  while (singers() < kPlayers + (assault ? 1 : 0)) SeatRecorded(room, sid, PlayType::Bf);
  if (assault)  // the fourth in the list is the boss
    std::ranges::rotate(room.seats, std::ranges::find(room.seats, true, &Seat::host) + 1);
  else if (wish == "bot") SeatRecorded(room, sid, PlayType::Boss);
  const bool pays = CallGod(room, host, room.asked["relics"].Int());
  if (pays || (SlaysGod(room) && singers() == room.seats.size()))
    SeatGod(room, Seat(*room.Of(host.account)), sid, SlaysGod(room) ? PlayType::Boss : PlayType::Bf,
            room.asked["relics"].Int());
  std::ranges::stable_partition(room.seats, std::not_fn(IsGod));

  int64_t to_beat = 0;  // a god helps
  for (size_t i = 0; i < room.seats.size(); ++i) {
    Seat& seat = room.seats[i];
    const bool against = IsGod(seat) ? SlaysGod(room) : i >= kPlayers;
    seat.stage = platform::WriteJson(StageOf(host, sid));
    seat.stage.Set("play_type", static_cast<int>(against ? PlayType::Boss : PlayType::Bf));
    seat.position = static_cast<int>(i);
    if (!seat.bot) seat.progress = 0;
    if (!IsGod(seat)) to_beat += !seat.process.empty() ? ScoreOf(seat) : FairShare(room, seat, sid);
  }
  if (SlaysGod(room)) BringRounds(room);
  room.battle_info = Json::Object{{"boss", boss}, {"to_beat", to_beat}};
}

Json Conditions(const Room& room, const Seat& to) {
  constexpr int kTotal = 2, kBeatTheBoss = 8, kBeatAll = 9;
  if (!HasBoss(room)) return Json::Array{Json::Object{{"type", kTotal}, {"value", room.battle_info["to_beat"]}}};
  return Json::Array{Json::Object{{"type", IsBoss(to) ? kBeatAll : kBeatTheBoss}}};
}

Json Begins(const Room& room, const Seat& to) {
  Json about = Json::Object{{"win_conditions", Conditions(room, to)}};
  if (!SlaysGod(room)) about.Set("boss", platform::WriteJson(FigureOf(room.Host(), room.battle_info["boss"].String())));
  Json detail = Json::Object{{SlaysGod(room) ? "god_slaying" : "bossfight", about}};
  return SomebodyElseIsLive(room) ? detail.Set("udp_server", SocketInfo(room.server)["udp_server"]) : detail;
}

bool Won(const Room& room, const Seat& seat) {
  if (!HasBoss(room)) return SumOf(room, PlayType::Bf) >= room.battle_info["to_beat"].Int();
  int64_t best = 0, boss = 0;
  for (const Seat& other : room.seats) {
    int64_t& side = IsBoss(other) ? boss : best;
    side = std::max(side, ScoreOf(other));
  }
  return (boss > best) == IsBoss(seat);
}

Json Ends(Room& room, Seat& to) {
  const bool won = Won(room, to);
  Json detail = Json::Object{{"scores", Scores(room)},
                             {"result", won ? 2 : 0},
                             {"condition_meet", Json::Array{won ? 1 : 0}},
                             {"likes", Likes(room, to)},
                             {"rewards", PayOut(room, to, won)}};
  AddGifts(room, to, won, detail);
  if (SlaysGod(room)) return detail;
  if (won && !HasBoss(room)) ++to.who.Mine<Bosses>().won[room.battle_info["boss"].String()];
  if (IsBoss(to)) detail.Set("assault_progress", to.who.Mine<Bosses>().Season(to.who).Of(Counts::MatchesWon));
  return detail;
}

const RoomKind kBossFight{
    "bossfight", AppLocation::VSBossFight, kPlayers, 1, "boss_fight", Cast, Begins, Ends, Round, 0, Open, TellSkill};
const RoomKind kGodSlaying{
    "godslaying",
    AppLocation::GuildGodSlaying,
    kPlayers,
    kPlayers,
    "boss_fight",
    Cast,
    Begins,
    Ends,
    [](const Request& request) { return Json(Json::Object{{"god_slaying", SummonEntry(request)}}); },
    0,
    nullptr,
    TellSkill};

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (play.room != "bossfight" || play.report["play_type"].Int() != static_cast<int>(PlayType::Boss)) return;
  Bosses& mine = request.Mine<Bosses>();
  for (Progress* progress : {&mine.Season(request), &mine.Week(request)}) progress->Take(play);
});

const Order reward("/korvandel/battle/bossfight/reward", [](const Request& request) {
  Bosses& mine = request.Mine<Bosses>();
  const std::string tid = request.body["tid"].String();
  auto rewards = Claim(request, mine.Season(request), kWins, tid);
  if (!rewards) rewards = Claim(request, mine.Week(request), kRounds, tid);
  return rewards ? Ok(Give(request, *rewards)) : Refuse(29, "There is nothing to claim.");
});

// --- whom the player has beaten ---

template <class Names>
Json Beaten(const Request& request, const Names& names) {
  const Bosses& mine = request.Mine<Bosses>();
  CollectionRolesModel reply;
  for (const std::string name : names) {
    const auto won = mine.won.find(name);
    CollectionModel& boss = reply.collectionRoles.emplace_back();
    boss.Role = FigureOf(request, name);
    boss.Desc = "Beat this boss";
    boss.Count = won == mine.won.end() ? 0 : won->second;
    TaskRewardStatus status = TaskRewardStatus::Incomplete;
    if (boss.Count > 0) status = TaskRewardStatus::CompleteNotReceived;
    if (mine.claimed.contains(name)) status = TaskRewardStatus::Received;
    boss.Reward = RewardReceiveModel{name, PrizeFor(request, FirstWin(name), mine.claimed.contains(name)),
                                     static_cast<int>(status)};
  }
  return platform::WriteJson(reply);
}

const Collection beaten{kCollection, [](const Request& request) {
                          std::vector<std::string> names;
                          for (const auto& week : kWeeks)
                            for (const char* name : week)
                              if (HasFigure(name) && std::ranges::find(names, name) == names.end())
                                names.emplace_back(name);
                          return Beaten(request, names);
                        }};
const Collection beaten_at_feast{kFeast, [](const Request& request) { return Beaten(request, kOfFeast); },
                                 [](const Request& request) {
                                   DynamicCollectionListModel look{.Description = "Bosses of the feast",
                                                                   .EntryCover = Painted(request, "BOSS_lantern")};
                                   look.Prefab.emplace().Name = "LanternBosses";
                                   look.Prefab->Android = BundleOf(request, "festivals/lantern_night");
                                   return look;
                                 }};

const SeasonClaim first_win{ClaimType::BossFight, [](const Request& request) -> std::optional<Rewards> {
                              Bosses& mine = request.Mine<Bosses>();
                              const std::string name = request.body["receive_id"].String();
                              if (!mine.won.contains(name) || !mine.claimed.emplace(name, true).second)
                                return std::nullopt;
                              return Rewards{PrizeFor(request, FirstWin(name))};
                            }};

const SeasonPart entry([](const Request& request, Json& season) {
  request.Mine<Bosses>().Week(request);
  const int64_t end = EndOfWeek(request);
  Json entry = Json::Object{{"close_ts", Open(request) ? end : request.Now() - 1},
                            {"refresh_ts", end},
                            {"collection_id", kCollection},
                            {"summon_entry", SummonEntry(request)}};
  if (FestivalRuns(request)) entry.Set("extra_collection_id", kFeast);
  Json record = season["record"];
  record.Set("boss_assault_kills", request.Mine<Bosses>().Season(request).Of(Counts::MatchesWon));
  season.Set("boss_fight_entry", entry).Set("record", record);
});

}  // namespace
}  // namespace game::devserver
