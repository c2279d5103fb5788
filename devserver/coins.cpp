#include "devserver/coins.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <ranges>

#include "devserver/belongings.h"
#include "devserver/called_gods.h"
#include "devserver/content.h"
#include "devserver/festival.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/team_battles.h"

namespace game::devserver {
namespace {

constexpr const char *kCoins = "coins", *kStrikes = "strikes";  // rounds
constexpr int kEvery = 4;                                       // note of a side brings a coin
constexpr double kEighth = 187.5;                    // ms, of the music; the first bar passes before the notes
constexpr int kWinners = 3;                          // of six
constexpr int kMostInSong = 120, kMostInRound = 80;  // coins
constexpr int kUntilRound = 1200;                    // ms
constexpr double kMisses = 0.1;                      // of the coins
enum Shown { Nobody, Player, Rival, Both };

// Lanes of the eighths, bar by bar: the thumbs alternate. Who strikes a boss has fewer of them.
constexpr const char* kBars[] = {"0.2.1.3.", "0.2.1.3.", "0213021.", "0.3.1.2.", "02130213", "1.3.0.2.",
                                 "0312031.", "0.2.1.3.", "02130312", "03120213", "03020302"};
constexpr size_t kBarsOfStrikes = 7;
constexpr int kCoinsTime = 16'500, kStrikesTime = 12'000;  // ms; coins go on for three seconds more, strikes for one

Json Chart(size_t bars, int length) {
  Json notes = Json::Array{};
  double ts = 0;
  for (const std::string_view bar : kBars | std::views::take(bars))
    for (const char lane : bar) {
      if (lane != '.')
        notes.Add(Json::Object{
            {"ts", std::lround(ts)}, {"action_type", 1}, {"action_flag", 0}, {"key", lane - '0'}, {"hit_type", 0}});
      ts += kEighth;
    }
  return Json::Object{
      {"bpm", 160}, {"speed", 1}, {"total_time", length}, {"ambients", Json::Array{}}, {"actions", notes}};
}

// A battle's coins count once.
struct Counted {
  static constexpr const char* kKept = "coins";
  std::string match;
  int coins = 0;
  void Json(JsonFields& f) { f("match", match)("coins", coins); }
};
const Order report("/korvandel/battle/report/fever", [](const Request& request) {
  if (!FestivalRuns(request)) return Refuse(29, "The festival is over.");
  Counted& last = request.Mine<Counted>();
  std::string match = request.body["match_id"].String();
  const Room* room = request.Common<Rooms>().Of(request.account);  // in which several battles have the same id
  if (room && !match.empty()) match += "-" + std::to_string(room->battle);
  if (match.empty() || last.match != match) {
    const Json& mine = request.body["coins"][PlayerId(request.account)];
    const int64_t song = std::clamp<int64_t>(mine["game_coin"].Int(), 0, kMostInSong);
    const int64_t round = std::clamp<int64_t>(mine["fever_coin"].Int(), 0, kMostInRound);
    last = {match, static_cast<int>(song + round)};
    Give(request, {*RewardModel::CreateByQuantity(RewardType::EventActivePoint, last.coins)});
  }
  return Ok(Json::Object{{"coin", last.coins}});
});

int64_t WhoseRound(int64_t own, int64_t his) { return own == his ? Both : own > his ? Player : Rival; }

}  // namespace

std::string CoinChart() { return Chart(std::size(kBars), kCoinsTime).Text(); }
std::string StrikeChart() { return Chart(kBarsOfStrikes, kStrikesTime).Text(); }

Json RaceCoin(const std::string& sid, const RemoteLocationModel& coin_round, const RemoteLocationModel& strikes) {
  Json coins = Json::Array{};
  std::map<HitType, int> taps;
  for (const Note& note : ChartOf(sid, PlayType::Bf).notes) {
    const HitType whose = note.action->GetHitType();
    if (note.IsHold() || whose == HitType::ALL || ++taps[whose] % kEvery != 0) continue;
    coins.Add(Json::Object{{"ts", note.ts}, {"key", note.action->keyValue}, {"hit_type", static_cast<int>(whose)}});
  }
  Json rounds = Json::Object{};
  for (const auto& [id, chart] : {std::pair(kCoins, coin_round), std::pair(kStrikes, strikes)})
    rounds.Set(id, Json::Object{{"id", id}, {"beatmap", platform::WriteJson(chart)}, {"duration", 12'000}});
  return Json::Object{{"note_config", coins}, {"check_offset", 0}, {"fevers", rounds}};
}

Json RaceCoinOf(const Request& request, const std::string& sid) {
  return RaceCoin(sid, Enciphered(request, "charts/coins", CoinChart),
                  Enciphered(request, "charts/strikes", StrikeChart));
}

void BringRounds(Room& room) {
  Json rounds = RaceCoinOf(room.Host(), room.seats[0].stage["sid"].String());
  if (!FestivalRuns(room.Host())) rounds.Set("note_config", Json::Array{});
  for (Seat& seat : room.seats) seat.stage.Set("game_config", Json(seat.stage["game_config"]).Set("race_coin", rounds));
}

Json CoinRecords() {
  static std::mt19937 dice{std::random_device{}()};
  Json records = Json::Object{};
  for (const auto& [id, text] : {std::pair(kCoins, CoinChart()), std::pair(kStrikes, StrikeChart())}) {
    Performance made;
    const Json chart = Json::Parse(text);
    for (const Json& note : chart["actions"].Items()) {
      if (std::bernoulli_distribution(kMisses)(dice)) continue;
      const int ts = static_cast<int>(note["ts"].Int());
      made.actions.push_back({.ts = ts,
                              .key = static_cast<int>(note["key"].Int()),
                              .ts_hit_offset = ts + std::uniform_int_distribution(-40, 60)(dice),
                              .hit_result = static_cast<int>(InnerHitResult::Perfect)});
    }
    records.Set(id, platform::WriteJson(made));
  }
  return records;
}

int64_t CoinRoundOf(const Request& request, int64_t own, int64_t his) {
  return FestivalRuns(request) ? WhoseRound(own, his) : Nobody;
}

void AddCoinRound(const Room& room, const Seat& to, Json& result) {
  const bool against_boss = room.kind.app == AppLocation::VSWorldBoss;
  if (!against_boss && !SlaysGod(room) && !FestivalRuns(to.who)) return;
  if (!result.IsObject()) result = Json::Object{};
  result.Set("fever_start_ts", platform::UnixTimeMs() + kUntilRound);
  if (room.seats.size() == 2) {
    const Seat& other = room.seats[&to == &room.seats[0] ? 1 : 0];
    result.Set("fever_hit", WhoseRound(ScoreOf(to), ScoreOf(other)));
    return;
  }
  std::vector<std::pair<int64_t, std::string>> best;
  for (const Seat& seat : room.seats) best.emplace_back(-ScoreOf(seat), seat.Id());
  std::ranges::sort(best);
  const auto round = [&](const char* id, size_t singers) {
    Json names = Json::Array{};
    for (size_t i = 0; i < std::min(best.size(), singers); ++i) names.Add(best[i].second);
    return Json::Object{{"fever_id", id}, {"player_ids", names}};
  };
  // Who has beaten the boss strikes him: all together, then the best one alone. Else he strikes.
  const Json strikes = result["result"].Int() == 0 ? Json::Array{round(kStrikes, 0)}
                                                   : Json::Array{round(kStrikes, best.size()), round(kStrikes, 1)};
  result.Set("fever_hit", static_cast<int>(Player))
      .Set("fever_hits", against_boss ? strikes : Json::Array{round(kCoins, kWinners)});
}

}  // namespace game::devserver
