#include "versus/ranked/replay.h"

#include <gtest/gtest.h>

namespace game {
namespace {

constexpr int kGold = static_cast<int>(Ranks::Gold);

// "* Gold 2:3 +30": a star, and where it leads; the bonus.
std::string Told(const std::vector<RankStep>& steps) {
  std::string told;
  for (const auto& [kind, after] : steps) {
    told += std::string("RFHS*+")[kind];
    if (kind == RankStep::Star) told += std::to_string(after.Level) + ":" + std::to_string(after.Star);
    if (kind == RankStep::HeartLost) told += std::to_string(after.CurrentHeart.value_or(-1));
    if (kind == RankStep::Bonus) told += std::to_string(after.BonusPoint);
    told += " ";
  }
  return told;
}

TEST(RankReplay, TellsOneThingAfterTheOther) {
  struct Case {
    int star, bonus, shields;          // that the match has changed; shields that are left
    std::optional<int> before, after;  // hearts
    const char* told;
  };
  // Before: Gold II with two of three stars, 80 of 100 points, two shields.
  for (const Case& c : std::vector<Case>{{1, 10, 2, {}, {}, "*2:3 +90 "},
                                         {2, 50, 2, {}, {}, "*2:3 *1:1 +100 *1:2 +30 "},
                                         {-1, 0, 2, {}, {}, "*2:1 "},
                                         {-3, 0, 2, {}, {}, "*2:1 *2:0 *3:2 "},
                                         {0, 0, 1, 3, 2, "S "},
                                         {0, 0, 2, 3, 2, "H2 "},
                                         {0, 0, 2, {}, 2, "H2 "},
                                         {1, 0, 2, 1, {}, "R *1:1 "},
                                         {-1, 0, 2, 1, {}, "F *2:1 "},
                                         {0, 0, 2, {}, {}, ""}}) {
    const ShownStanding shown{{.Rank = kGold, .Level = 2, .Star = 2, .CurrentHeart = c.before, .BonusPoint = 80}, 2};
    VSSeasonModel season{.StarShield = c.shields};
    season.RankDiff = VSRankDiffModel{.Star = c.star, .BonusPoint = c.bonus};
    season.Record = VSRecordModel{.RankInfo = VSRankModel{.Rank = kGold, .CurrentHeart = c.after}};
    EXPECT_EQ(Told(Replay(shown, season, Ladder())), c.told);
  }
}

}  // namespace
}  // namespace game
