/*
 * Checks the rules of the trial mode on small values built in place, with no server or frame loop.
 * The first tests cover levels and their floors: stars, best scores, marks and votes. The later
 * ones cover what a god gives and what its record does to a song. Rewards are told apart by their
 * diamonds, whose counts are mostly powers of two, so a sum shows which of them it holds.
 */
#include "modes/trial/trial.h"

#include <gtest/gtest.h>

#include "modes/trial/deeds.h"
#include "modes/trial/god.h"
#include "stage/actor.h"

namespace game {
namespace {

Rewards Diamonds(int count) { return {RewardModel::CreateDiamond(count)}; }

TEST(Trial, OpensTheFloorAboveTheHighestStar) {
  // Each pair holds the stars by floor and the index expected. A gap doesn't matter: {0, 2, 0}
  // gives 2, one past the last floor with a star. For {3, 1} the 2 equals the number of floors.
  const std::pair<std::vector<int>, size_t> cases[] = {
      {{}, 0}, {{0, 0}, 0}, {{1, 0, 0}, 1}, {{0, 2, 0}, 2}, {{3, 1}, 2}};
  for (const auto& [stars, reached] : cases) {
    Lighthouse house;
    for (const int of : stars) house.levels.push_back({.stars = of});
    EXPECT_EQ(house.Reached(), reached);
  }
}

TEST(Trial, KeepsTheBestOfAllPlays) {
  TrialLevel level{.star_rewards = {Diamonds(1), Diamonds(2), Diamonds(4)}, .first_win = Diamonds(8)};
  EXPECT_EQ(level.Left().at(0).Quantity, 15);
  // The first win (8) and the first two stars (1 + 2) are used up here, so 4 of the 15 remain.
  // Stars and best score rise separately: the second play has fewer stars but sets the best.
  level.Rise(2, 700);
  level.Rise(1, 800);
  level.Rise(0, 0);
  EXPECT_EQ(level.stars, 2);
  EXPECT_EQ(level.best, 800);
  EXPECT_EQ(level.Left().at(0).Quantity, 4);
}

TEST(Trial, NamesTheNextMarkInASong) {
  TrialLevel level{.record = {.marks = {300, 500, 700}}};
  // Stars count as marks already passed, whatever the score: two stars and 0 points lead to 700. A
  // score equal to a mark has passed it, so 300 leads to 500.
  const std::tuple<int, int, std::optional<int>> cases[] = {{0, 0, 300},   {0, 299, 300}, {0, 300, 500}, {2, 0, 700},
                                                            {1, 600, 700}, {0, 700, {}},  {3, 0, {}}};
  for (const auto& [stars, score, mark] : cases) {
    level.stars = stars;
    EXPECT_EQ(level.NextMark(score), mark);
  }
}

TEST(Trial, RatesALevelByItsVotes) {
  EXPECT_EQ(TrialLevel().Rating(), std::nullopt);
  EXPECT_EQ((TrialLevel{.likes = 1, .dislikes = 7}).Rating(), 12) << "a half goes to the even neighbour";
  EXPECT_EQ((TrialLevel{.likes = 2, .dislikes = 1}).Rating(), 67);
}

TEST(Trial, PlacesScoresBetweenTheMarks) {
  const std::vector<int> marks = {300, 500, 700};
  // 400 lies a quarter of the way from 300 to 700. Scores outside the marks are held at 0 and 1.
  const std::pair<int, float> cases[] = {{0, 0}, {300, 0}, {400, 0.25f}, {700, 1}, {900, 1}};
  for (const auto& [score, share] : cases) EXPECT_FLOAT_EQ(ShareOfMarks(marks, score), share);
  EXPECT_EQ(ShareOfMarks({}, 5), 0);
  EXPECT_EQ(ShareOfMarks({500, 500}, 400), 0);
}

TEST(Trial, BlessesAsFarAsDivinityGoes) {
  const Blessings blessings = {{10, Diamonds(1)}, {30, Diamonds(2)}, {20, Diamonds(4)}};
  struct Case {
    std::optional<size_t> wanted;
    int divinity;
    std::optional<size_t> paid;
  };
  // Index 1 costs 30, so with 20 it falls back to index 0, an earlier one, and not to index 2,
  // which 20 would pay for. Index 7 is past the end and is taken as the last.
  for (const Case& c : std::vector<Case>{{{}, 99, {}}, {0, 9, {}}, {1, 30, 1}, {1, 20, 0}, {2, 20, 2}, {7, 99, 2}})
    EXPECT_EQ(Affordable(blessings, c.wanted, c.divinity), c.paid);
  EXPECT_EQ(BroughtBy(blessings, 1).at(0).Quantity, 3) << "with those before it";
  EXPECT_TRUE(BroughtBy(blessings, {}).empty());
}

TEST(Trial, TakesOnlyWhatFitsFromAGodsRecord) {
  // Keys 9 and -1 are dropped and the other two are sorted by time. The touch stamped 10 is not
  // yet due at 10.
  const auto list =
      platform::Json::Parse(R"([{"ts":30,"key":2},{"ts":10,"key":1},{"ts":20,"key":9},{"ts":20,"key":-1}])");
  Track<GodsTouch> touches(EventsIn<GodsTouch>(list));
  EXPECT_EQ(touches.Due(10), nullptr);
  EXPECT_EQ(touches.Due(50)->key, 1) << "one a frame, in their order";
  EXPECT_EQ(touches.Due(50)->key, 2);
  EXPECT_EQ(touches.Due(50), nullptr);
}

TEST(Trial, ChangesTheSingerWhereTheGodDid) {
  BeatmapModel chart{.Bpm = 120, .Speed = 1, .TotalTime = 5000};
  const auto team = std::make_shared<BattleTeam>();
  team->roles.resize(3);
  // One change lies before the action at 2000 and three before the one at 3000. With three roles
  // the third change wraps round to 0.
  const auto record = std::make_shared<HitRecord>(HitRecord{.role = HitType::BOSS, .changes = {1500, 2600, 2700}});
  for (const int ts : {1000, 2000, 3000}) {
    chart.Actions.push_back({.ts = ts, .at = 1, .hitType = int(HitType::BOSS)});
    record->actions.push_back({.ts = ts, .ts_hit_offset = ts});
  }
  std::vector<int> roles;
  for (const Hit& hit :
       Perform(Timeline(chart, PlayType::Bf), {.side = PlayType::Boss, .team = team, .record = record}))
    roles.push_back(hit.role);
  EXPECT_EQ(roles, (std::vector{0, 1, 0}));
}

}  // namespace
}  // namespace game
