#include "foundation/hint_tags.h"

#include <gmock/gmock.h>

#include "foundation/preferences.h"

namespace game {
namespace {

HintTagModel& tags = HintTagHelper::CurrentModel;

class HintTags : public testing::Test {
 protected:
  void SetUp() override { PlayerPrefsSaveManager::DeleteAll(); }
  void TearDown() override { PlayerPrefsSaveManager::DeleteAll(); }
};

TEST_F(HintTags, SurviveARestartButNotAnotherAccount) {
  HintTagHelper::AddNewRole(RoleType::Gf, "kira");
  HintTagHelper::AddNewRole(RoleType::Gf, "kira");
  HintTagHelper::AddNewRole(RoleType::Unknown, "nobody");
  HintTagHelper::AddNewRole(RoleType::Bf, "");
  EXPECT_FALSE(HintTagHelper::IsNeedNewTabTip(RoleType::Bf));
  HintTagHelper::Save();
  tags = {};
  HintTagHelper::Init();
  EXPECT_THAT(tags.newGfRids.ids, testing::ElementsAre("kira"));
  EXPECT_TRUE(HintTagHelper::IsNeedNewTabTip(RoleType::Gf));

  PlayerPrefsSaveManager::DeleteAll();
  EXPECT_FALSE(HintTagHelper::IsRoleNew(RoleType::Gf, "kira"));
}

TEST_F(HintTags, BeginAnewWhenTheStoredTextIsDamaged) {
  int errors = 0;
  SetErrorSink([&](auto) { ++errors; });
  tags.newDids.Add("hat");
  PlayerPrefsSaveManager::SetStringWithoutStore("Qz.HTH.HTM", "{\"bfs\":");
  HintTagHelper::Init();
  SetErrorSink(nullptr);
  EXPECT_EQ(errors, 1);
  EXPECT_FALSE(tags.newDids.Any());
  EXPECT_EQ(tags.ShowedIntroduceDialog, -1);
}

TEST_F(HintTags, ForgetPoolsThatTheShopNoLongerHas) {
  tags.shownBannerPools.ids = {"old", "new"};
  tags.shownLotteryPools.ids = {"old"};
  tags.lotteryLastADShownTs = {{"old", 5}, {"new", 6}};
  HintTagHelper::RefreshPoolsIfNeeded({{"new"}}, std::nullopt, std::nullopt);
  EXPECT_THAT(tags.shownBannerPools.ids, testing::ElementsAre("new"));
  EXPECT_EQ(HintTagHelper::LastLotteryADTs("old"), 5);
  HintTagHelper::RefreshPoolsIfNeeded({{}}, {{"new"}}, std::nullopt);  // not within 30 days
  EXPECT_TRUE(tags.shownBannerPools.Any());
  tags.latestRefreshPoolTsBySecond -= 30 * 24 * 3600;
  HintTagHelper::RefreshPoolsIfNeeded({{}}, {{"new"}}, std::nullopt);
  EXPECT_FALSE(tags.shownBannerPools.Any() || tags.shownLotteryPools.Any());
  EXPECT_EQ(HintTagHelper::LastLotteryADTs("old"), -1);
  EXPECT_EQ(HintTagHelper::LastLotteryADTs("new"), 6);
}

}  // namespace
}  // namespace game
