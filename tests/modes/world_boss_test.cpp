#include <gtest/gtest.h>

#include "modes/worldboss/periods.h"

namespace game {
namespace {

TEST(WorldBoss, ComesAndGoesWithItsPeriods) {
  const std::vector<WorldBossPeriod> periods{{.id = "sung", .start = 10, .close = 20, .plays = 0},
                                             {.id = "a", .start = 10, .close = 20, .plays = 1},
                                             {.id = "b", .start = 30, .close = 40, .plays = 1}};
  const auto id = [](const WorldBossPeriod* period) { return period ? period->id : "none"; };
  struct {
    int64_t now;
    std::string play, boards;
    WorldBossPeriod::Relation first;
  } const table[] = {{9, "sung", "none", WorldBossPeriod::Before}, {10, "a", "a", WorldBossPeriod::After},
                     {20, "a", "a", WorldBossPeriod::After},       {21, "b", "a", WorldBossPeriod::After},
                     {30, "b", "b", WorldBossPeriod::After},       {41, "none", "b", WorldBossPeriod::After}};
  for (const auto& row : table) {
    SCOPED_TRACE(row.now);
    EXPECT_EQ(id(NextToPlay(periods, row.now)), row.play);
    EXPECT_EQ(id(LatestOnBoards(periods, row.now)), row.boards);
    EXPECT_EQ(periods[0].At(row.now), row.first);
  }
}

}  // namespace
}  // namespace game
