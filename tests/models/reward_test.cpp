#include "models/reward.h"

#include <gmock/gmock.h>

#include "models/report_result.h"
#include "models/task.h"

namespace game {
namespace {

using platform::Json;
using platform::ParseJson;
using platform::ToJson;

RewardModel Of(const char* text) { return ParseJson<RewardModel>(text); }

TEST(RewardModels, TellWhatIsTheSameForThePlayer) {
  struct {
    const char *mine, *other;
    bool same;
  } cases[] = {
      {R"({"type":1,"quantity":5})", R"({"type":1,"quantity":5})", true},
      {R"({"type":1,"quantity":5})", R"({"type":1})", false},
      {R"({"type":1,"quantity":5})", R"({"type":4,"quantity":5})", false},
      {R"({"type":2,"role":{"rid":"a"}})", R"({"type":2,"role":{"rid":"a"},"unlocked_ex_level":1})", true},
      {R"({"type":2,"role":{"rid":"a"},"unlocked_ex_level":2})", R"({"type":2,"role":{"rid":"a"}})", false},
      {R"({"type":2,"role":{"rid":"a"}})", R"({"type":2})", false},
      {R"({"type":3,"name_box":{"box_id":"x"}})", R"({"type":3,"name_box":{"box_id":"y"}})", false},
      {R"({"type":11,"keepsake":{"id":"k"},"quantity":1})", R"({"type":11,"keepsake":{"id":"k"},"quantity":2})", false},
      {R"({"type":17})", R"({"type":17,"arrow":{"arr_id":"a"}})", true},
      {R"({"type":99})", R"({"type":99})", true},
      {R"({"type":99})", R"({"type":98})", false}};
  for (const auto& [mine, other, same] : cases) {
    EXPECT_EQ(Of(mine).IsSameForActualReward(Of(other)), same) << mine << other;
    EXPECT_EQ(Of(other).IsSameForActualReward(Of(mine)), same) << other << mine;
  }
}

TEST(RewardModels, AreValidWithWhatTheirKindPromises) {
  const std::pair<const char*, bool> cases[] = {{R"({"type":1,"quantity":0})", true},
                                                {R"({"type":1})", false},
                                                {R"({"type":2})", false},
                                                {R"({"type":2,"role":{}})", true},
                                                {R"({"type":17,"quantity":1})", false},
                                                {R"({"type":99,"quantity":1})", false}};
  for (const auto& [text, valid] : cases) EXPECT_EQ(Of(text).IsValid(), valid) << text;
}

TEST(RewardModels, MergeQuantitiesOfOneKind) {
  const Rewards rewards = {RewardModel::CreateDiamond(10), Of(R"({"type":2,"role":{"rid":"A"}})"),
                           RewardModel::CreateDiamond(5), Of(R"({"type":4,"quantity":1})"),
                           Of(R"({"type":2,"role":{"rid":"B"}})")};
  const Rewards merged = MergeByQuantityIgnoreRefer(rewards);
  ASSERT_EQ(merged.size(), 4u);
  EXPECT_EQ(merged[0].Quantity, 15);
  EXPECT_EQ(merged[1].Role->Rid + merged[2].Role->Rid, "AB");
  EXPECT_EQ(merged[3].Type, RewardType::StarShield);
}

TEST(Roles, TakeTheLookOfAnEXLevel) {
  const auto role = ParseJson<RoleModel>(R"({"rid":"nova","ex_level":3,"rarity_v2":30,
      "decor_info":{"CenterTop":{"mflag":18,"anchor":[1,2.5],"decor":{"type":1,"decor":{"did":"hat"}}},"7":{"decor":{"type":0}},
                    "9":{"decor":{"type":2,"role":{"rid":"kira"}}}},
      "ex_roles":[{"rid":"nova","ex_level":2},{"rid":"nova","ex_level":3,"decor_info":{}}]})");
  EXPECT_EQ(role.MaxEXLevelForFullModel(), 3);
  EXPECT_EQ(role.RarityV2(), RarityV2Type::EX3);
  EXPECT_FALSE(role.TryConstructRoleModelForEXLevel(0) || role.TryConstructRoleModelForEXLevel(4));
  EXPECT_FALSE(role.TryConstructRoleModelForEXLevel(1)->IsFullEX());
  EXPECT_EQ(role.TryConstructRoleModelForEXLevel(2)->RoleLocationDecorInfoDict->size(), 3u);
  EXPECT_TRUE(role.TryConstructRoleModelForEXLevel(3)->RoleLocationDecorInfoDict->empty());
  EXPECT_EQ(
      role.ConvertBFToPostInfo().Text(),
      R"({"rid":"nova","decors":{"2":{"type":1,"did":"hat"},"7":{"type":0},"9":{"type":2,"rid":"kira"}},"ex_level":3})");
  EXPECT_THAT(role.ConvertBFToPostIntInfo(), testing::ElementsAre(testing::Pair(2, "hat"), testing::Pair(9, "kira")));
  EXPECT_EQ(ParseJson<RoleModel>(ToJson(role)).RoleLocationDecorInfoDict->at(DecorLocation::CenterTop).anchor.y, 2.5f);

  EXPECT_EQ(ParseJson<RoleModel>(R"({"rarity_v2":103})").RarityV2(), RarityV2Type::Ultra);
  EXPECT_EQ(ParseJson<RoleModel>(R"({"type":7})").GetRoleType(), RoleType::Unknown);
  EXPECT_EQ(LocationLetters({{DecorLocation::RightBottom}, {DecorLocation::CenterMid}, {DecorLocation::CenterTop}}),
            "TR");
}

TEST(PlayerTasks, SayWhenSomethingWaitsToBeReceived) {
  const auto waits = [](const char* text) {
    return ParseJson<BattleActivePointTaskModel>(text).CheckAnyTaskCompleteButNotReceived();
  };
  EXPECT_FALSE(waits(R"({"signin":{"tasks":[[{"status":1}]]},"daily":{"tasks":[[{"status":2}],[]]}})"));
  EXPECT_TRUE(waits(R"({"season":{"tasks":[[{"status":0}],[{"status":0},{"status":1}]]}})"));
}

TEST(SharedReplies, KeepDefaultsForWhatIsMissing) {
  EXPECT_EQ(ParseJson<UserModel>("{}").accountExpiration, -1);
  const auto user = ParseJson<UserModel>(R"({"battle_bfs":[null,{"rid":"a"}],"name_box":{"color":"#FF0000"}})");
  EXPECT_FALSE(user.BattleBFs[0]);
  EXPECT_EQ(user.NameBox->GetColorByText(), platform::Color(1, 0, 0));
  EXPECT_EQ(user.NameBox->GetBorderWithDefault().top, 30);
  EXPECT_TRUE(ParseJson<ReportResultModel>(R"({"likes":null,"result":1})").DummyLike.empty());
}

}  // namespace
}  // namespace game
