#include <gtest/gtest.h>

#include "mechanics/blows.h"
#include "mechanics/coins.h"

namespace game {
namespace {

// "a" to "c" and the player on the right, the others on the left; whoever is later has more points.
Match MatchOf(int singers, PlayMode mode, int season = 16) {
  Match match;
  match.mode = mode;
  match.season = std::make_shared<VSSeasonModel>(VSSeasonModel{.SeasonID = season});
  for (int i = 0; i < singers; ++i) {
    const PlayType side = i % 2 ? PlayType::Boss : PlayType::Bf;
    match.fighters.push_back({.id = std::string(1, char('a' + i)), .side = side, .tally = {.score = 100. * i}});
  }
  return match;
}

using Singers = std::vector<size_t>;

TEST(CoinRound, IsForWhomTheResultNames) {
  const struct {
    const char* what;
    int singers;
    PlayMode mode;
    int season;
    const char* result;
    std::optional<size_t> shown;
    Singers sing;
  } cases[] = {
      {"nobody", 2, PlayMode::MatchOffline, 16, R"({"fever_hit": 0})", {}, {}},
      {"the player", 2, PlayMode::MatchOffline, 16, R"({"fever_hit": 1})", 0, {0}},
      {"the rival", 2, PlayMode::MatchOnline, 16, R"({"fever_hit": 2})", 1, {1}},
      {"both", 2, PlayMode::MatchOffline, 16, R"({"fever_hit": 3})", 0, {0, 1}},
      {"another season", 2, PlayMode::MatchOffline, 21, R"({"fever_hit": 1})", {}, {}},
      {"nobody of six", 6, PlayMode::TeamVS, 21, R"({"fever_hit": 1})", {}, {}},
      {"him among others", 6, PlayMode::TeamVS, 21, R"({"fever_hits": [{"player_ids": ["a", "d"]}]})", 0, {3, 0}},
      {"the best without him", 6, PlayMode::TeamVS, 21, R"({"fever_hits": [{"player_ids": ["b", "e"]}]})", 4, {4, 1}},
  };
  for (const auto& c : cases) {
    const Match match = MatchOf(c.singers, c.mode, c.season);
    const auto round = CoinRound(match, Json::Parse(c.result));
    ASSERT_EQ(round.has_value(), c.shown.has_value()) << c.what;
    if (!round) continue;
    EXPECT_EQ(round->shown, *c.shown) << c.what;
    EXPECT_EQ(round->singers, c.sing) << c.what;
  }
}

TEST(Blows, FallInTurns) {
  Match match = MatchOf(3, PlayMode::WorldBoss);
  match.fighters.push_back({.side = PlayType::Boss});
  BonusCharts charts;
  charts.rounds["known"] = {.duration = 12'000};
  const auto order = [&](const char* hits) {
    std::string told;
    const Json result = Json::Object{{"fever_start_ts", 1000}, {"fever_hits", Json::Parse(hits)}};
    for (const BonusRound& round : BlowRounds(match, charts, result))
      told += std::to_string(round.shown) + "@" + std::to_string(round.start) + " ";
    return told;
  };
  EXPECT_EQ(order(R"([{"fever_id": "known", "player_ids": ["b"]}, {"fever_id": "known", "player_ids": ["a", "b"]}])"),
            "0@1000 1@15000 ");
  EXPECT_EQ(order(R"([{"fever_id": "known", "player_ids": []}])"), "3@1000 ") << "the boss";
  EXPECT_EQ(order(R"([{"fever_id": "lost", "player_ids": ["a"]}])"), "");
}

TEST(Blows, EndAsTheLastConditionSays) {
  const struct {
    const char *conditions, *met;
    FightEnd end;
  } cases[] = {{"[]", "[]", FightEnd::Lost},
               {R"([{"type": 1}, {"type": 3}])", "[1, 0]", FightEnd::Lost},
               {R"([{"type": 2}])", "[1]", FightEnd::Won},
               {R"([{"type": 4}, {"type": 3}])", "[0, 1]", FightEnd::Survived},
               {R"([{"type": 3}, {"type": 4}])", "[0, 1]", FightEnd::Won},
               {R"([{"type": 1}])", "[1, 1]", FightEnd::Undecided}};
  for (const auto& c : cases)
    EXPECT_EQ(HowItEnded(Json::Parse(c.conditions), Json::Parse(c.met)), c.end) << c.conditions;
}

}  // namespace
}  // namespace game
