#include "devserver/coins.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <ranges>

#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/season.h"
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
enum Shown { Nobody, Own, Rival, Both };

// Lanes of the eighths, bar by bar: the thumbs alternate. Who strikes a boss has fewer of them.
constexpr const char* kBars[] = {"0.2.1.3.", "0.2.1.3.", "0213021.", "0.3.1.2.", "02130213", "1.3.0.2.",
                                 "0312031.", "0.2.1.3.", "02130312", "03120213", "03020302"};
constexpr size_t kBarsOfStrikes = 7;

std::string Festival(const Request& request) { return Setting(request, "activity").String(); }

const SeasonPart activity([](const Request& request, Json& season) {
  if (const std::string id = Festival(request); !id.empty())
    season.Set("activity", Json::Object{{"type", 1}, {"activity_id", id}, {"active_point", 0}});
});

Json Chart(size_t bars) {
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
      {"bpm", 160}, {"speed", 1}, {"total_time", std::lround(ts)}, {"ambients", Json::Array{}}, {"actions", notes}};
}

const Route report("POST", "/korvandel/battle/report/fever", [](const Request& request) {
  if (Festival(request).empty() || request.body["activity_id"] != Json(Festival(request)))
    return Refuse(6, "There is no such festival.");
  const Json& mine = request.body["coins"][PlayerId(request.account)];
  const int64_t song = std::clamp<int64_t>(mine["game_coin"].Int(), 0, kMostInSong);
  return Ok(Json::Object{{"coin", song + std::clamp<int64_t>(mine["fever_coin"].Int(), 0, kMostInRound)}});
});

}  // namespace

std::string CoinChart() { return Chart(std::size(kBars)).Text(); }
std::string StrikeChart() { return Chart(kBarsOfStrikes).Text(); }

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
  if (Festival(request).empty()) return {};
  return RaceCoin(sid, Enciphered(request, "charts/coins", CoinChart),
                  Enciphered(request, "charts/strikes", StrikeChart));
}

Json CoinRecords() {
  static std::mt19937 dice{std::random_device{}()};
  Json records = Json::Object{};
  for (const auto& [id, bars] : {std::pair(kCoins, std::size(kBars)), std::pair(kStrikes, kBarsOfStrikes)}) {
    Performance made;
    const Json chart = Chart(bars);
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
  if (Festival(request).empty()) return Nobody;
  return own == his ? Both : own > his ? Own : Rival;
}

void AddCoinRound(const Room& room, const Seat& to, Json& result) {
  if (Festival(to.who).empty()) return;
  if (!result.IsObject()) result = Json::Object{};
  result.Set("fever_start_ts", platform::UnixTimeMs() + kUntilRound);
  if (room.seats.size() == 2) {
    const Seat& other = room.seats[&to == &room.seats[0] ? 1 : 0];
    result.Set("fever_hit", CoinRoundOf(to.who, ScoreOf(to), ScoreOf(other)));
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
  const bool against_boss = room.kind.app == AppLocation::VSWorldBoss;
  result.Set("fever_hit", static_cast<int>(Own))
      .Set("fever_hits", against_boss ? Json::Array{round(kStrikes, best.size()), round(kStrikes, 1)}
                                      : Json::Array{round(kCoins, kWinners)});
}

}  // namespace game::devserver
