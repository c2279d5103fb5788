#include "devserver/coins.h"
#include "mechanics/blows.h"
#include "mechanics/coins.h"
#include "models/season.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "songs/cipher.h"
#include "tests/battle/battle_stage.h"

namespace game {
namespace {
using platform::Json;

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
      {"him among others",
       6,
       PlayMode::TeamVS,
       21,
       R"({"fever_hits": [{"fever_id": "coins", "player_ids": ["a", "d"]}]})",
       0,
       {3, 0}},
      {"the best without him",
       6,
       PlayMode::TeamVS,
       21,
       R"({"fever_hits": [{"fever_id": "coins", "player_ids": ["b", "e"]}]})",
       4,
       {4, 1}},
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

// Two notes of a song bring a coin, one of them to the rival. Then there are nothing but coins for the player.
TEST_F(BattleStage, HasARoundOfCoinsAfterTheSong) {
  const std::string file = platform::TemporaryDirectory() + "/coins";
  platform::WriteFile(file, Encipher("coins", devserver::CoinChart()));
  const Json chart = Json::Object{{"url", "file://" + file}, {"md5", platform::Md5OfFile(file)}};
  match->stage.GameConfig.emplace().RaceCoinModel =
      Json::Object{{"note_config", Json::Parse(R"([{"ts": 1000, "key": 0}, {"ts": 1500, "key": 1}])")},
                   {"fever", Json::Object{{"id", "coins"}, {"beatmap", chart}}}};
  VSSeasonModel season{.SeasonID = 16};
  season.Told = Json::Parse(R"({"activity": {"activity_id": "lanterns"}})");
  match->season = std::make_shared<VSSeasonModel>(season);
  match->fighters = {{.id = "me"}, {.id = "you", .side = PlayType::Boss}};
  SetSong(
      {.Actions = {{.ts = 1000, .hitType = 2}, {.ts = 1500, .keyValue = 1, .hitType = 1}, {.ts = 2000, .hitType = 2}},
       .Bpm = 120,
       .TotalTime = 2500});
  Begin();
  const auto coins = [] { return platform::Text(platform::FindVisible("CoinCounter/count")).Get(); };
  Do("auto");
  RunTo(3);
  EXPECT_EQ(coins(), "1");
  answer = Json::Object{{"fever_hit", 1}, {"fever_start_ts", int64_t(machine * 1000) + 2000}};
  Run(2.5);
  Do("auto");
  const double start = double(answer["fever_start_ts"].Int()) / 1000;
  Run(start + 18.1 - machine);
  const std::string all = coins();
  EXPECT_EQ(all, std::to_string(1 + Json::Parse(devserver::CoinChart())["actions"].Items().size()));
  Run(start + 19.4 - machine);
  EXPECT_NE(FindAny<BattleRoom>()->object.FindBelow("RoundTitle"), platform::Object());
  Run(0.2);
  EXPECT_EQ(FindAny<BattleRoom>()->object.FindBelow("RoundTitle"), platform::Object())
      << "three seconds after its chart";
}

TEST(Blows, FallInTurns) {
  Match match = MatchOf(3, PlayMode::WorldBoss);
  match.fighters.push_back({.side = PlayType::Boss});
  BonusCharts charts;
  charts.rounds["known"] = {.TotalTime = 12'000};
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
