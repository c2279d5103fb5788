// Three against three, for the two sides of a season. A search seats five recorded players at once; members of a guild meet
// in a room first, and sing on one side.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/called_gods.h"
#include "devserver/config.h"
#include "devserver/control.h"
#include "devserver/factions.h"
#include "devserver/once.h"
#include "devserver/periods.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "devserver/summon.h"
#include "devserver/task_chains.h"
#include "devserver/team_battles.h"
#include "devserver/words.h"

namespace game::devserver {
namespace {

constexpr int64_t kPause = 12 * kHour;  // at the end of each week
constexpr int kTeam = 3;

// For each side: the season's tasks, then those of a period.
const TaskChain kSeason[] = {
    {"first_season", "Sing for this side", Counts::Matches, {{3, "diamond 20"}, {10, "shield 1"}, {25, "diamond 100"}}},
    {"second_season",
     "Sing for this side",
     Counts::Matches,
     {{3, "diamond 20"}, {10, "shield 1"}, {25, "diamond 100"}}}};
const TaskChain kRound[] = {{"first_round",
                             "Win for this side",
                             Counts::MatchesWon,
                             {{1, "diamond 10"}, {3, "season_point 20"}, {6, "relic 1"}}},
                            {"second_round",
                             "Win for this side",
                             Counts::MatchesWon,
                             {{1, "diamond 10"}, {3, "season_point 20"}, {6, "relic 1"}}}};

struct Teams {
  static constexpr const char* kKept = "teams";
  struct Sides {
    Progress first, second;
    void Json(JsonFields& f) { f("first", first)("second", second); }
    Progress& Of(int side) { return side == 0 ? first : second; }
  };
  Periods<Sides> seasons, rounds;
  void Json(JsonFields& f) { f("seasons", seasons)("rounds", rounds); }
  Sides& Season(const Request& request) { return Present(request, seasons, SeasonOf(request).number, kSeason); }
  Sides& Round(const Request& request) { return Present(request, rounds, SpanOf(request, kWeek).number, kRound); }
  static Sides& Present(const Request& request, Periods<Sides>& periods, int64_t number, const TaskChain (&chains)[2]) {
    if (const auto* before = periods.Before(number)) {
      Sides& last = periods.Of(before->number);
      for (const int side : {0, 1}) MailRest(request, last.Of(side), chains[side]);
    }
    return periods.Of(number);
  }
};

int64_t EndOf(const Request& request) { return SpanOf(request, kWeek).end; }
std::string PeriodOf(const Request& request) { return "teams" + std::to_string(SpanOf(request, kWeek).number); }
bool IsOpen(const Request& request) {
  const std::string wish = Setting(request, "teamvs").String();
  return wish.empty() ? request.Now() < EndOf(request) - kPause : wish != "closed";
}

Json Entry(const Request& request) {
  const int64_t closes = EndOf(request) - (IsOpen(request) && request.Now() > EndOf(request) - kPause ? 0 : kPause);
  return Json::Object{{"period_id", PeriodOf(request)},
                      {"close_ts", IsOpen(request) ? closes : std::min(closes, request.Now() - 1)},
                      {"refresh_ts", EndOf(request)},
                      {"round_task_reset_ts", EndOf(request)},
                      {"next_start_season_id", SeasonOf(request).id},
                      {"summon_entry", SummonEntry(request)}};
}
const SeasonPart entry([](const Request& request, Json& season) {
  request.Mine<Teams>().Season(request);
  request.Mine<Teams>().Round(request);
  season.Set("team_vs_entry", Entry(request));
});

const Route info("GET", "/korvandel/battle/teamvs/info", [](const Request& request) {
  Teams& mine = request.Mine<Teams>();
  Json season = Json::Array{}, round = Json::Array{};
  for (const int side : {0, 1}) {
    season.Add(platform::WriteJson(Describe(request, mine.Season(request).Of(side), kSeason[side])));
    round.Add(platform::WriteJson(Describe(request, mine.Round(request).Of(side), kRound[side])));
  }
  return Ok(Json::Object{{"team_vs_entry", Entry(request)},
                         {"faction_tasks", season},
                         {"round_tasks", round},
                         {"description", "Three sing against three. The side with more points lights the street."},
                         {"description_guild", "Meet two more of your guild, and choose a side together."}});
});

const Order reward("/korvandel/battle/teamvs/reward", [](const Request& request) {
  Teams& mine = request.Mine<Teams>();
  const std::string tid = request.body["tid"].String();
  std::optional<Rewards> rewards;
  for (const int side : {0, 1}) {
    if (!rewards) rewards = Claim(request, mine.Season(request).Of(side), kSeason[side], tid);
    if (!rewards) rewards = Claim(request, mine.Round(request).Of(side), kRound[side], tid);
  }
  return rewards ? Ok(Json::Object{{"rewards", Give(request, *rewards)}}) : Refuse(29, "There is nothing to claim.");
});

PlayType SideOf(int faction) { return faction == 0 ? PlayType::Boss : PlayType::Bf; }

// As he wishes, as long as there is room; without a wish he joins the smaller team.
int SideFor(const Seat& seat, const int (&count)[2]) {
  const int64_t wish = seat.wish.Path("team_vs.faction").Int(-1);
  if (wish >= 0 && count[wish % 2] < kTeam) return static_cast<int>(wish % 2);
  return count[0] == count[1] ? static_cast<int>(std::hash<std::string>()(seat.Id()) % 2) : count[0] > count[1];
}

void Cast(Room& room) {
  const std::string sid = SongFor(room.rank);
  const auto is_god = [](const Seat& seat) { return !seat.summoned_by.empty(); };
  int count[] = {0, 0};
  for (Seat& seat : room.seats) {
    if (is_god(seat)) continue;
    if (room.matched || !seat.faction) seat.faction = SideFor(seat, count);
    ++count[*seat.faction];
  }
  for (const int faction : {0, 1})
    for (; count[faction] < kTeam; ++count[faction]) SeatRecorded(room, sid, SideOf(faction)).faction = faction;
  for (const Seat& seat : std::vector(room.seats))  // the first who calls one
    if (!seat.bot && !is_god(seat) && CallGod(room, seat.who, seat.wish["relics"].Int())) {
      SeatGod(room, seat, sid, SideOf(*seat.faction), seat.wish["relics"].Int());
      break;
    }
  std::ranges::stable_partition(room.seats, std::not_fn(is_god));  // a god sings beside three, for who has called him
  int places[] = {0, 0};
  for (Seat& seat : room.seats) {
    if (is_god(seat)) seat.faction = std::ranges::find(room.seats, seat.summoned_by, &Seat::Id)->faction;
    seat.position = places[*seat.faction]++;
    seat.stage = platform::WriteJson(StageOf(room.Host(), sid));
    seat.stage.Set("play_type", static_cast<int>(SideOf(*seat.faction)));
    if (!seat.bot) seat.progress = 0;
  }
}

Json Begins(const Room& room, const Seat&) {
  Json detail = Json::Object{{"match_ts", room.server.Now()}, {"team_vs", Json::Object{}}};
  return SomebodyElseIsLive(room) ? detail.Set("udp_server", SocketInfo(room.server)["udp_server"]) : detail;
}

Json Ends(Room& room, Seat& to) {
  constexpr int kLost = 0, kDrawn = 1, kWon = 2;
  const PlayType side = SideOf(*to.faction);
  const int64_t own = SumOf(room, side), his = SumOf(room, side == PlayType::Bf ? PlayType::Boss : PlayType::Bf);
  const int result = own == his ? kDrawn : own > his ? kWon : kLost;
  Json detail = Json::Object{{"scores", Scores(room)},
                             {"result", result},
                             {"likes", Likes(room, to)},
                             {"rewards", PayOut(room, to, result == kWon)}};
  AddGifts(room, to, result == kWon, detail);
  return detail;
}

const RoomKind kTeamVS{
    "teamvs", AppLocation::TeamVS, 2 * kTeam, kTeam, "team_vs", Cast, Begins, Ends, nullptr, kTeam, IsOpen, TellSkill};

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (play.room != "teamvs") return;
  Teams& mine = request.Mine<Teams>();
  const int side = play.report["play_type"].Int() == static_cast<int>(PlayType::Boss) ? 0 : 1;
  mine.Season(request).Of(side).Take(play);
  mine.Round(request).Of(side).Take(play);
});

const ConfigSection terms("team_vs", [](const Request& request) {
  Json seasons = Json::Object{};
  const SeasonTime now = SeasonOf(request);
  for (const int next : {0, 1}) {
    const auto faction = [&](const Side& side) {
      return Json::Object{
          {"name", InLanguageOf(request, side.name)}, {"color", side.color}, {"border_color", "#15121F"}};
    };
    const Sides& sides = SidesOf(now.number + next);
    seasons.Set(std::to_string(now.id + next),
                Json::Object{{"fight_for", InLanguageOf(request, "Sing for _$$_")},
                             {"win", InLanguageOf(request, "A win for _$$_")},
                             {"lose", InLanguageOf(request, "A loss for _$$_")},
                             {"faction", Json::Object{{"0", faction(sides.boss)}, {"1", faction(sides.bf)}}}});
  }
  return seasons;
});

}  // namespace
}  // namespace game::devserver
