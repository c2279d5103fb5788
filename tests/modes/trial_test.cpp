#include "modes/trial/trial.h"

#include <gtest/gtest.h>

namespace game {
namespace {

Rewards Diamonds(int count) { return {RewardModel::CreateDiamond(count)}; }

TEST(Trial, OpensTheFloorAboveTheHighestStar) {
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
  level.Rise(2, 700);
  level.Rise(1, 800);
  level.Rise(0, 0);
  EXPECT_EQ(level.stars, 2);
  EXPECT_EQ(level.best, 800);
  EXPECT_EQ(level.Left().at(0).Quantity, 4);
}

TEST(Trial, RatesALevelByItsVotes) {
  EXPECT_EQ(TrialLevel().Rating(), std::nullopt);
  EXPECT_EQ((TrialLevel{.likes = 1, .dislikes = 7}).Rating(), 12) << "a half goes to the even neighbour";
  EXPECT_EQ((TrialLevel{.likes = 2, .dislikes = 1}).Rating(), 67);
}

TEST(Trial, PlacesScoresBetweenTheMarks) {
  const std::vector<int> marks = {300, 500, 700};
  const std::pair<int, float> cases[] = {{0, 0}, {300, 0}, {400, 0.25f}, {700, 1}, {900, 1}};
  for (const auto& [score, share] : cases) EXPECT_FLOAT_EQ(ShareOfMarks(marks, score), share);
  EXPECT_EQ(ShareOfMarks({}, 5), 0);
  EXPECT_EQ(ShareOfMarks({500, 500}, 400), 0);
}

}  // namespace
}  // namespace game
