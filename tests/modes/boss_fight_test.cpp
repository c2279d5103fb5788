#include "modes/bossfight/boss_fight.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(BossFight, CountsWhatItsConditionAsksFor) {
  using enum WinCondition::Type;
  const struct {
    WinCondition goal;
    int boss;
    bool player;  // is the boss
    std::vector<float> others;
    int left, right;
  } cases[] = {{{TotalScore, 900}, 500, false, {300, 200, 100}, 450, 600},
               {{OneScore, 900}, 500, false, {300, 200, 100}, 450, 300},
               {{}, 500, false, {300}, 0, 300},
               {{BeatAll}, 500, true, {300, 200, 100}, 500, 300},
               {{TotalScore, 0}, 400, true, {300, 200, 100}, 1000, 600}};
  for (const auto& c : cases) {
    Match match;
    match.stage.Difficulty = 1;
    match.fighters.push_back({.id = c.player ? "boss" : "", .side = PlayType::Boss, .tally = {.score = float(c.boss)}});
    for (const float score : c.others) match.fighters.push_back({.id = "x", .tally = {.score = score}});
    EXPECT_EQ(BossFightPoints(match, c.goal, PlayType::Boss), c.left);
    EXPECT_EQ(BossFightPoints(match, c.goal, PlayType::Bf), c.right);
  }
}

}  // namespace
}  // namespace game
