#include "stage/entry_effects.h"

#include "tests/net/local_game.h"

namespace game {
namespace {

TEST(EntryEffects, LeaveTheSingerAsHeWas) {
  auto* const singer = Object::Make("singer").Add<RoleDecorContainer>();
  singer->UpdateRoleFromPrefab(Template::Find("BF_selfmade"), true);
  const Object figure = singer->GetRolePart()->ContentGameObject, around = singer->object;
  const Vec2 place = figure.Position();
  const StageEffectPtr effect =
      Await(LoadEntryEffect(EntryEffectModel{.EFID = EntryEffectModel::RANK_EFID}, Ranks::Gold));
  ASSERT_TRUE(effect && effect->object);
  for (const char* id :
       {EntryEffectModel::VIP_EFID, EntryEffectModel::WORLDBOSS_EFID, EntryEffectModel::GOD_ENTRY_EFID}) {
    const StageEffectPtr other = Await(LoadEntryEffect(EntryEffectModel{.EFID = id}, Ranks::None));
    EXPECT_TRUE(other && other->object && other->victim) << id;
  }
  EXPECT_FALSE(Await(LoadEntryEffect(EntryEffectModel{.EFID = "unknown"}, Ranks::None)));

  Task<> arriving = Arrive(singer, {nullptr, effect}, false);
  for (int i = 0; i < 20; ++i) StepFrame(0.02);
  EXPECT_TRUE(around.Find("rank")) << "its light comes down";
  ASSERT_TRUE(FramesUntil([&] { return arriving.Ended(); }));
  EXPECT_FALSE(around.Find("rank"));
  EXPECT_EQ(figure.Position(), place);

  arriving = Arrive(singer, {effect}, true);
  StepFrame(0.02);
  arriving.Cancel();
  StepFrame(0.02);
  EXPECT_FALSE(around.Find("rank")) << "broken off";
  EXPECT_EQ(figure.Position(), place);
  ClearWorld();
}

}  // namespace
}  // namespace game
