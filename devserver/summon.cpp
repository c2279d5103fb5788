// Relics call a god, who sings along or lets himself be sung to sleep; whoever helps others earns divinity. The board of the
// gods says who has most of it.

#include "devserver/summon.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/friends.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/task_chains.h"
#include "devserver/trial.h"

namespace game::devserver {
namespace {

constexpr int kRelicsForAGod[] = {1, 3};  // and for one who helps more
constexpr int kChallenges = 3;            // of gods, in a day
constexpr int kRefresh = 5000;            // ms

struct God {
  const char* name;
  int divinity;
};
constexpr God kGods[] = {{"First Tide", 900}, {"Last Bell", 760},    {"Long Echo", 640}, {"Halla Beam", 420},
                         {"Mira", 310},       {"Volt Kestrel", 180}, {"Noor", 90},       {"Vera", 40}};

const TaskChain kSeason{
    "god_season", "Win matches", Counts::MatchesWon, {{5, "relic 1"}, {20, "relic 2"}, {50, "diamond 100"}}};
const TaskChain kRound{"god_round", "Sing against somebody", Counts::Matches, {{3, "relic 1"}, {10, "divinity 10"}}};

struct Devotion {
  static constexpr const char* kKept = "devotion";
  Periods<Progress> seasons, rounds;
  int64_t day = 0;
  int challenges = 0;
  void Json(JsonFields& f) { f("seasons", seasons)("rounds", rounds)("day", day)("challenges", challenges); }
  int& Challenges(const Request& request) {  // today's
    if (std::exchange(day, SpanOf(request).number) != SpanOf(request).number) challenges = 0;
    return challenges;
  }
  Progress& Season(const Request& request) { return Present(request, seasons, SeasonOf(request).number, kSeason); }
  Progress& Round(const Request& request) { return Present(request, rounds, SpanOf(request, kWeek).number, kRound); }
};

int& CountOf(const Request& request, const char* what) { return request.Mine<Belongings>().counts[what]; }

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  Devotion& mine = request.Mine<Devotion>();
  for (Progress* progress : {&mine.Season(request), &mine.Round(request)}) progress->Take(play);
});

const Route tasks("GET", "/korvandel/battle/summon/tasks", [](const Request& request) {
  Devotion& mine = request.Mine<Devotion>();
  return Ok(Json::Object{
      {"season_tasks", platform::WriteJson(Describe(request, mine.Season(request), kSeason))},
      {"round_tasks", platform::WriteJson(Describe(request, mine.Round(request), kRound))},
      {"round_expiration", SpanOf(request, kWeek).end},
      {"description", "For the season, the matches that you win count. For the week, all that you sing."}});
});

const Order reward("/korvandel/battle/summon/reward", [](const Request& request) {
  Devotion& mine = request.Mine<Devotion>();
  const std::string tid = request.body["tid"].String();
  auto rewards = Claim(request, mine.Season(request), kSeason, tid);
  if (!rewards) rewards = Claim(request, mine.Round(request), kRound, tid);
  return rewards ? Ok(Json::Object{{"rewards", Give(request, *rewards)}}) : Refuse(29, "There is nothing to claim.");
});

struct Place {
  std::string player;
  int score = 0;
};
std::vector<Place> Board(const Request& request) {
  std::vector<Place> board;
  for (const God& god : kGods) board.push_back({std::string("bot-") + god.name, god.divinity});
  for (const std::string& id : PlayerIds(*request.server))
    if (const int divinity = CountOf(*PlayerOf(*request.server, id), "divinity"); divinity > 0)
      board.push_back({id, divinity});
  std::ranges::stable_sort(board, std::greater(), &Place::score);
  return board;
}

const Route board("GET", "/korvandel/battle/summon/leaderboard", [](const Request& request) {
  constexpr int kWhole = 1, kChanges = 2;
  const std::string me = PlayerId(request.account);
  Json whole = Json::Array{}, changes = Json::Object{}, own;
  std::string known;
  int rank = 0;
  const auto leader = [&](const std::string& id, Json info) {
    Json card = platform::WriteJson(CardOf(request, id));
    return Json::Object{
        {"user", card["user"]}, {"rank_info", card["rank_info"]}, {"guild", card["guild"]}, {"leader_info", info}};
  };
  for (const Place& place : Board(request)) {
    const Json entry = leader(place.player, Json::Object{{"score", place.score}, {"rank", ++rank}});
    const auto card = CardOf(request, place.player);
    const bool free = place.player != me && card && card->GameState == GameState::Idle;
    whole.Add(Json::Object{{"leader", entry}, {"can_be_challenged", free}});
    changes.Set(place.player, Json::Object{{"can_be_challenged", free}});
    if (place.player == me) own = entry;
    known += place.player + std::to_string(place.score) + ";";
  }
  if (own.IsNull()) own = leader(me, Json::Object{{"score", 0}, {"percent", 80.0}});
  const int challenges = std::max(kChallenges - request.Mine<Devotion>().Challenges(request), 0);
  const std::string tag = std::to_string(std::hash<std::string>()(known));
  const bool same = request.Query("vtag") == tag;
  Json reply = Json::Object{{"type", same ? kChanges : kWhole},
                            {"vtag", tag},
                            {"id", "gods" + std::to_string(SeasonOf(request).id)},
                            {"me", own},
                            {"update_time", SeasonOf(request).start},
                            {"timezone", TimeZoneOf(request)},
                            {"description", "Whoever helps others gains divinity. Gods may be challenged."},
                            {"min_leader_score", 1},
                            {"can_challenge", challenges > 0},
                            {"cur_challenge_power", challenges},
                            {"max_challenge_power", kChallenges},
                            {"challenge_power_reset_time", SpanOf(request).end},
                            {"refresh_interval", kRefresh}};
  return Ok(reply.Set(same ? "incremental" : "full", same ? changes : whole));
});

const SeasonPart entry([](const Request& request, Json& season) {
  request.Mine<Devotion>().Season(request);
  request.Mine<Devotion>().Round(request);
  Json offer = SummonEntry(request), slaying = SummonEntry(request);
  offer.Set("god_slaying", slaying.Set("use_relics", Json::Array{kRelicsToSlay}));
  offer.Set("use_relics", Json::Array{kRelicsForAGod[0]});  // nobody wants a better rival
  season.Set("relics", CountOf(request, "relic"))
      .Set("divinity", CountOf(request, "divinity"))
      .Set("battle_1v1_entry", Json::Object{{"summon_entry", offer.Set("trial", TrialEntry(request))}});
});

}  // namespace

void CountChallenge(const Request& from) { ++from.Mine<Devotion>().Challenges(from); }

Json SummonEntry(const Request& request) {
  Json relics = Json::Array{};
  for (const int count : kRelicsForAGod) relics.Add(count);
  return Json::Object{
      {"min_rank", static_cast<int>(Ranks::Bronze)},
      {"rewards", platform::WriteJson(Rewards{Prize(request, "diamond 20"), Prize(request, "relic 1")})},
      {"use_relics", relics}};
}

}  // namespace game::devserver
