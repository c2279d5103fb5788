#include "models/ladder.h"

#include <gtest/gtest.h>

namespace game {
namespace {

using enum Ranks;

TEST(Ladder, LeadsUpAndDownByOneStar) {
  struct Place {
    Ranks rank;
    int level, star;
  };
  const struct {
    Place from, up, down;
  } kCases[] = {{{Bronze, 3, 0}, {Bronze, 3, 1}, {Bronze, 3, 0}},
                {{Gold, 2, 3}, {Gold, 1, 1}, {Gold, 2, 2}},
                {{Gold, 4, 0}, {Gold, 4, 1}, {Silver, 1, 2}},
                {{Diamond, 1, 4}, {Crown, 4, 1}, {Diamond, 1, 3}},
                {{Crown, 1, 5}, {Master, -1, 1}, {Crown, 1, 4}},
                {{Master, -1, 0}, {Master, -1, 1}, {Crown, 1, 4}},
                {{Master, -1, 24}, {Legend, -1, 25}, {Master, -1, 23}},
                {{Legend, -1, 25}, {Legend, -1, 26}, {Master, -1, 24}},
                {{Legend, -1, 60}, {Legend, -1, 61}, {Legend, -1, 59}},
                {{Vantarch, -1, 90}, {Vantarch, -1, 91}, {Vantarch, -1, 89}}};
  const auto model = [](const Place& p) {
    return VSRankModel{.Rank = static_cast<int>(p.rank), .Level = p.level, .Star = p.star};
  };
  const auto same = [](const VSRankModel& a, const VSRankModel& b) { return !a.IsAbove(b) && !b.IsAbove(a); };
  for (const auto& [from, up, down] : kCases) {
    SCOPED_TRACE(std::to_string(static_cast<int>(from.rank)) + " " + std::to_string(from.level) + " " +
                 std::to_string(from.star));
    EXPECT_TRUE(same(Ladder().Up(model(from)), model(up)));
    EXPECT_TRUE(same(Ladder().Down(model(from)), model(down)));
  }
}

// A season may leave out a rank, and name a level twice.
TEST(Ladder, FollowsItsSeason) {
  std::vector<VSRankRewardModel> rungs;
  for (const VSRankModel& rank : {VSRankModel{600, 0, 10}, {500, 1, 4}, {500, 2, 2}, {500, 1, 9}})
    rungs.push_back({.RankInfo = rank});
  const Ladder ladder(rungs);
  const VSRankModel next = ladder.Up({500, 1, 4});
  EXPECT_EQ(next.GetRank(), Master);
  EXPECT_EQ(ladder.Stars({500, 2}), 2);
  EXPECT_EQ(ladder.Down({600, -1, 0}).Star, 3);
}

}  // namespace
}  // namespace game
