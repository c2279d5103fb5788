#include "devserver/factions.h"

#include <algorithm>
#include <cmath>

#include "devserver/config.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/season.h"
#include "devserver/words.h"

namespace game::devserver {
namespace {

constexpr int kRound = 2;                       // days between two evaluations
constexpr double kCrowd = 20'000;               // points that the others bring in a round
constexpr double kLeads = 0.03, kRules = 0.08;  // shares above one half

constexpr Sides kSides[] = {{"Street and Sea both want the last lamp. Every win counts for the side you sing on.",
                             {"Sea", "#4CA8FF", "The sea takes the lamp", "High tide in the city"},
                             {"Street", "#FF8A4C", "The street holds the lamp", "Every street is lit"}},
                            {"Ink draws, Chalk draws back. Every win counts for the side you sing on.",
                             {"Chalk", "#FFE0B8", "Chalk on every wall", "The city is white"},
                             {"Ink", "#7A5CFF", "Ink runs down the roofs", "The city is painted"}},
                            {"One tram, two ways home. Every win counts for the side you sing on.",
                             {"Roofs", "#9ADB3C", "The roofs are faster", "Nobody waits at the stop"},
                             {"Rails", "#E8505B", "The rails are faster", "The tram is on time"}},
                            {"One stove, two cooks. Every win counts for the side you sing on.",
                             {"Sugar", "#FF8FC7", "It smells of sugar", "The market is sweet"},
                             {"Salt", "#8FD3FF", "Salt is in the soup", "The market is salted"}},
                            {"Big is loud, Small is fast. Every win counts for the side you sing on.",
                             {"Small", "#7BE0B0", "Small is everywhere", "Every corner is theirs"},
                             {"Big", "#FFA84C", "Big is in sight", "Nobody sees past them"}},
                            {"Who throws, who sweeps? Every win counts for the side you sing on.",
                             {"Brooms", "#D9B36B", "The streets are swept", "Not a scrap is left"},
                             {"Confetti", "#FF6FA0", "It rains paper", "The feast goes on"}}};

// What the players of this server have brought.
struct Battle {
  static constexpr const char* kKept = "factions";
  int64_t round = 0;                     // since 1970
  std::map<std::string, int> now, last;  // by faction
  void Json(JsonFields& f) { f("round", round)("now", now)("last", last); }
};
struct Contribution : Battle {
  static constexpr const char* kKept = "contribution";
};

Battle& Turned(const Request& request, Battle& battle) {
  const int64_t round = SpanOf(request, kRound).number;
  if (battle.round == round) return battle;
  const auto last = battle.round == round - 1 ? battle.now : std::map<std::string, int>();
  return battle = {.round = round, .last = last};
}

// The share of the side of BF. The others swing to and fro.
double ShareOf(int64_t round, std::map<std::string, int>& points) {
  const double swing = 0.5 + 0.1 * std::sin(static_cast<double>(round) * 2.4);
  const double bf = kCrowd * swing + points["1"], boss = kCrowd * (1 - swing) + points["-1"];
  return bf / (bf + boss);
}

int RankOf(double share) {
  const double lead = std::abs(share - 0.5);
  const int level = (lead >= kLeads) + (lead >= kRules);
  return share < 0.5 ? -level : level;
}

const SeasonPart standing([](const Request& request, Json& season) {
  Battle& all = Turned(request, request.Common<Battle>());
  Battle& mine = Turned(request, request.Mine<Contribution>());
  const double share = ShareOf(all.round, all.now);
  const auto info = [&](const char* faction, double progress) {
    return Json::Object{{"current_progress", progress},
                        {"current_contribution", mine.now[faction]},
                        {"last_contribution", mine.last[faction]}};
  };
  season.Set("world_faction_rank",
             Json::Object{{"current_rank", RankOf(ShareOf(all.round - 1, all.last))},
                          {"next_update_ts", SpanOf(request, kRound).end},
                          {"faction_info", Json::Object{{"-1", info("-1", 1 - share)}, {"1", info("1", share)}}}});
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (play.mode != kVersus) return;
  const int points = play.score / 10 + (play.won ? 100 : 0);
  const std::string faction = std::to_string(FactionOf(PlayType(play.report["play_type"].Int())));
  Turned(request, request.Common<Battle>()).now[faction] += points;
  Turned(request, request.Mine<Contribution>()).now[faction] += points;
});

const ConfigSection texts("world_battle", [](const Request& request) {
  const int number = SeasonOf(request).number, id = SeasonOf(request).id;
  Json seasons = Json::Object{};
  for (const int next : {0, 1}) {  // a game that stays open reaches the next one
    const Sides& sides = SidesOf(number + next);
    const auto faction = [&](const Side& side) {
      return Json::Object{{"name", InLanguageOf(request, side.name)}, {"color", side.color}};
    };
    const auto title = [](const char* text) { return Json::Object{{"title", text}}; };
    seasons.Set(std::to_string(id + next),
                Json::Object{{"world_rank_desc", sides.about},
                             {"factions", Json::Object{{"-1", faction(sides.boss)}, {"1", faction(sides.bf)}}},
                             {"ranks", Json::Object{{"-2", title(sides.boss.rules)},
                                                    {"-1", title(sides.boss.leads)},
                                                    {"0", title("Still open")},
                                                    {"1", title(sides.bf.leads)},
                                                    {"2", title(sides.bf.rules)}}}});
  }
  return seasons;
});

}  // namespace

const Sides& SidesOf(int season) { return OfSeason(kSides, season); }

}  // namespace game::devserver
