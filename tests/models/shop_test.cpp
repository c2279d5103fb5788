#include "models/shop.h"

#include <gtest/gtest.h>

namespace game {
namespace {

// Two of each thing: one owned, one not.
ShopBannerModel Bundle(int kind) {
  return platform::ParseJson<ShopBannerModel>(R"({"type":)" + std::to_string(kind) + R"(,
      "role_goods_list":[{"role":{"rid":"a"},"original_price":400,"discount_price":300},
                         {"role":{"rid":"b"},"original_price":500,"discount_price":1,"owned":true}],
      "decor_goods_list":[{"decor":{"did":"c"},"original_price":100,"discount_price":80}],
      "emoticon_goods_list":[{"emoticon":{"eid":"d"},"original_price":60}]})");
}

TEST(Bundles, CostWhatThePlayerLacks) {
  const struct {
    int kind, original, price;
    bool available, supported;
  } cases[] = {
      {1, 400, 300, true, true}, {2, 500, 380, true, true}, {3, 560, 380, true, true}, {4, 999, 0, false, false}};
  for (const auto& c : cases) {
    const ShopBannerModel bundle = Bundle(c.kind);
    EXPECT_EQ(bundle.OriginalPrice(), c.original) << c.kind;
    EXPECT_EQ(bundle.Price(), c.price) << c.kind;
    EXPECT_EQ(bundle.IsPurchaseAvailable(), c.available) << c.kind;
    EXPECT_EQ(bundle.CurrentVersionSupported(), c.supported) << c.kind;
    EXPECT_FALSE(bundle.IsOwned());
  }
  ShopBannerModel bought = Bundle(1);
  bought.roles[0].owned = true;
  EXPECT_FALSE(bought.IsPurchaseAvailable());
  EXPECT_FALSE(bought.IsOwned());  // the decoration, which doesn't count
}

TEST(Discounts, RoundAsTheServerDoes) {
  const struct {
    int off, price, reduced;
  } cases[] = {{50, 999, 499}, {20, 1000, 800}, {22, 150, 116}, {0, 7, 7}};
  for (const auto& c : cases) EXPECT_EQ(DiscountModel{.off = c.off}.PriceOf(c.price), c.reduced) << c.off;
  const DiscountModel last{.off = 20, .available = 1, .expiration = 100, .refreshTs = 100};
  EXPECT_TRUE(last.Applies(99));
  EXPECT_FALSE(last.Applies(100));
  EXPECT_FALSE(last.CanRefresh(100));
  EXPECT_TRUE(last.CanRefresh(101));
}

TEST(Lotteries, LookAsTheirZoneSays) {
  const auto shop = platform::ParseJson<ShopConfigModel>(R"({
      "lottery_zone_v2":[{"id":"a","type":0},{"id":"b","type":1},{"id":"c","type":9}],
      "vs_legacy_zone":[{"id":"d","type":0}]})");
  ASSERT_EQ(shop.LotteryZone->size(), 1u);
  EXPECT_EQ(shop.LotteryZone->front().Type, LotteryModelV2::LotteryType::Customize);
  EXPECT_EQ(shop.VSLegacyZone.at(0).Type, LotteryModelV2::LotteryType::VSLegacy);
}

TEST(Lotteries, AreChangedByWhatWasDrawn) {
  auto pool = platform::ParseJson<LotteryModelV2>(R"({"type":4,"progresses":[{"guarantee":10,"progress":9}],
      "display_probability_up":"x2","probability_up_style":1,"rotate":{"wins":["a"],"all_rewards":[
      {"reward_id":"a"},{"reward_id":"b"}]}})");
  EXPECT_FALSE(pool.IsFinished());
  pool.Take(platform::ParseJson<DrawnModel>(R"({"progresses":[{"guarantee":10,"progress":10,"status":1}],
      "rotate_rewards":[{"reward_id":"a","finished":true},{"reward_id":"c"},{"reward_id":"b","finished":true}]})"));
  EXPECT_EQ(pool.Rotate->Wins, (std::vector<std::string>{"a", "b"}));
  EXPECT_TRUE(pool.Rotate->HasObtainedAll());
  EXPECT_TRUE(pool.IsFinished());
  EXPECT_EQ(pool.DisplayProbabilityUp, "");
  EXPECT_FALSE(LotteryModelV2().IsFinished());  // it promises nothing

  auto themed = platform::ParseJson<LotteryModelV2>(R"({"type":3,"pid_wins":{"p":{"count":2,"max":3}}})");
  const ProbabilitiesModel prize{.Pid = "p"};
  EXPECT_FALSE(themed.CheckWins(prize));
  themed.Take(platform::ParseJson<DrawnModel>(R"({"pid_rewards":[{"pid":"p"}]})"));
  EXPECT_TRUE(themed.CheckWins(prize));
}

}  // namespace
}  // namespace game
