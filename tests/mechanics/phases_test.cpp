#include "mechanics/phases.h"
#include "models/season.h"

#include <gtest/gtest.h>

namespace game {
namespace {
using platform::Json;

Phase From(int start, int end) { return {start, end, Json::Object{{"resolutions", Json::Array{}}}}; }

struct Listener : Mechanic {
  explicit Listener(std::string& heard) : heard(heard) {}
  void PhaseBegan(int phase) override { heard += "+" + std::to_string(phase) + " "; }
  void PhaseWon(int phase, PlayType side) override {
    heard += std::to_string(phase) + (side == PlayType::None ? "=none " : side == PlayType::Bf ? "=right " : "=left ");
  }
  std::string& heard;
};

// The player on the right does nothing; the computer on the left sings a note at 2000, 3000, ... 19000.
struct Song {
  Song(std::vector<Phase> phases) {
    match.stage.Difficulty = 3;
    match.fighters = {{.id = "me"}, {.side = PlayType::Boss}};
    match.phases = std::move(phases);
    BeatmapModel chart{.TotalTime = 20'000};
    for (int ts = 2000; ts < 20'000; ts += 1000) chart.Actions.push_back({.ts = ts, .hitType = 1});
    battle = std::make_unique<Battle>(match, chart, chart.TotalTime, view);
    battle->mechanics.push_back(FollowPhases(*battle));
    battle->mechanics.push_back(std::make_unique<Listener>(heard));
  }
  void PlayFrom(double from, double to) {
    for (double now = from; now < to; now += 16) battle->Frame(now);
  }
  std::string Results() const {
    Json play = Json::Object{{"battle", Json::Object{{"result", 1}}}};
    for (const auto& mechanic : battle->mechanics) mechanic->Report(play);
    std::string results;
    for (const Json& phase : play["battle"]["pk_results"].Items()) results += phase["result"].Text() + " ";
    return results;
  }
  Match match;
  PlayView view;
  std::unique_ptr<Battle> battle;
  std::string heard;
};

TEST(Phases, AreWonByThemselves) {
  Song song({From(500, 1500), From(4000, 6000), From(7500, 9000), From(15'000, 17'000), From(18'000, 19'500)});
  song.PlayFrom(0, 21'000);
  EXPECT_EQ(song.heard, "+0 0=none +1 1=left +3 3=left ") << "one that begins before the last is settled never runs";
  EXPECT_EQ(song.match.fighters[1].phase_points[1], 9) << "three notes, each perfect";
  EXPECT_EQ(song.Results(), "1 0 -1 0 -1 ");
}

TEST(Phases, AreSettledInTheReportWhenTheSongEndsFirst) {
  Song song({From(4000, 18'500)});
  song.PlayFrom(0, 18'000);
  EXPECT_EQ(song.Results(), "-1 ") << "it still runs";
  song.PlayFrom(18'000, 19'000);
  EXPECT_EQ(song.Results(), "0 ");
  EXPECT_EQ(song.heard, "+0 ");
}

TEST(Phases, AreLostToWhoLooksAway) {
  const struct {
    double returns;
    const char *heard, *results;
  } cases[] = {{5500, "+0 +1 1=left +2 2=left ", "-1 0 0 "},
               {7900, "+0 +1 1=left +2 2=left ", "-1 0 0 "},
               {8600, "+0 0=left +2 2=left ", "0 -1 0 "},  // settled late
               {10'500, "+0 0=left +2 2=left ", "0 -1 0 "}};
  for (const auto& c : cases) {
    Song song({From(4000, 6000), From(8200, 9000), From(12'000, 13'000)});
    song.PlayFrom(0, 5000);
    song.battle->Tell([](Mechanic& m) { m.Returned(); });
    song.PlayFrom(c.returns, 16'000);
    EXPECT_EQ(song.heard, c.heard) << c.returns;
    EXPECT_EQ(song.Results(), c.results) << c.returns;
  }
}

TEST(Phases, AreJustWonInASeasonThatIsUnknown) {
  Match match;
  VSSeasonModel season;
  for (const int theme : {-1, 6, 1'000'000}) {
    season.Theme = VSSeasonModel::ThemeType(theme);
    match.season = std::make_shared<VSSeasonModel>(season);
    EXPECT_EQ(PhaseThemeOf(match).effect, PhaseEffect::None) << theme;
  }
}

TEST(Phases, EndAsTheServerSays) {
  const char* outcomes = R"([{"display_type": 1}, {"display_type": 2, "world_faction": -1},
                             {"display_type": 3, "world_faction": 1}])";
  const struct {
    int strategy;
    WorldFaction winner;
    const char* display;
  } cases[] = {{0, WorldFaction::BF, "1"},      {1, WorldFaction::BF, "3"},    {1, WorldFaction::Boss, "2"},
               {1, WorldFaction::None, "null"}, {2, WorldFaction::BF, "null"}, {7, WorldFaction::BF, "null"}};
  for (const auto& c : cases) {
    const Phase phase{0, 1, Json::Object{{"resolution_strategy", c.strategy}, {"resolutions", Json::Parse(outcomes)}}};
    EXPECT_EQ(OutcomeOf(phase, c.winner)["display_type"].Text(), c.display) << c.strategy;
  }
  EXPECT_TRUE(OutcomeOf(From(0, 1), WorldFaction::BF).IsNull());
}

TEST(Phases, EndAlikeForAllOrAsTheWinnersDeserve) {
  const char* outcomes = R"([{"display_type": 1, "world_faction": -1}, {"display_type": 2, "world_faction": 0},
                             {"display_type": 3, "world_faction": 1}])";
  const struct {
    int theme;
    size_t singers;
    int64_t display;  // when the right side wins
  } cases[] = {{1, 2, 3}, {1, 6, 3}, {2, 2, 2}, {2, 6, 3}, {3, 2, 2}, {4, 6, 2}, {5, 2, 2}};
  for (const auto& c : cases) {
    Match match;
    match.season = std::make_shared<VSSeasonModel>(VSSeasonModel{.Theme = VSSeasonModel::ThemeType(c.theme)});
    match.fighters.resize(c.singers);
    match.phases = {{0, 1, Json::Object{{"resolution_strategy", 1}, {"resolutions", Json::Parse(outcomes)}}}};
    EXPECT_EQ(OutcomeOf(match, 0, PlayType::Bf)["display_type"].Int(), c.display) << c.theme << ", " << c.singers;
  }
}

}  // namespace
}  // namespace game
