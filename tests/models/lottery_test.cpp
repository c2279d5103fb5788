#include "models/lottery.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(Lotteries, OpenOneAfterTheOther) {
  auto rewards = platform::ParseJson<BattleActiveRewardsModel>(R"({"shop":[],"lotteries":[
      {"title":"Gold","wins":["a"],"probabilities":[{"pid":"a"}]},
      {"title":" ","probabilities":[{"pid":"b"}]},
      {"probabilities":[{"pid":"c"}]},
      {"probabilities":[{"pid":"d"}]}]})");
  using enum BattleActiveRewardsModel::LotteryPoolState;
  const std::pair<BattleActiveRewardsModel::LotteryPoolState, std::string> pools[] = {{Finished, "Gold"},
                                                                                      {Drawing, "Board 2"},
                                                                                      {Unavailable, "Board 3"},
                                                                                      {Unavailable, "Board 4"},
                                                                                      {Unavailable, "Extra reward"}};
  for (size_t i = 0; i < std::size(pools); ++i) {
    EXPECT_EQ(rewards.GetStateOfIndex(i), pools[i].first) << i;
    EXPECT_EQ(rewards.GetTitle(i), pools[i].second) << i;
  }
  EXPECT_TRUE(rewards.LotteriesReady());
  EXPECT_FALSE(rewards.HasExtra());
}

}  // namespace
}  // namespace game
