#include "foundation/head_icon_manager.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(HeadIconManager, KnowsTheIconsOfAStageOrOfItsFirstRival) {
  HeadIconManager icons;
  const StageMetaModel stage{.Sid = "tide-1", .GameConfig = GameConfigure{.BossList = {"BOSS_mira", "BOSS_oto"}}};
  const TexturePtr mira = icons.OfStage(stage, "_iconO");
  ASSERT_TRUE(mira);
  EXPECT_EQ(mira, icons.GetTextureByName("BOSS_mira_iconO"));
  icons.SetTextureBySid("BOSS_mira_iconO", nullptr);
  EXPECT_EQ(icons.OfStage(stage, "_iconO"), mira) << "the first one stays";
  const auto own = std::make_shared<platform::Texture>(1, 1, std::vector<uint8_t>(4));
  icons.SetTextureBySid("tide-1_iconO", own);
  EXPECT_EQ(icons.OfStage(stage, "_iconO"), own);
  EXPECT_FALSE(icons.OfStage({.Sid = "../characters/BF_selfmade"}, "_iconO")) << "a way out of the folder";
  EXPECT_FALSE(icons.IfHasKey("nobody"));
}

}  // namespace
}  // namespace game
