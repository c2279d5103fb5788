// The character page, as a player uses it.

#include "net/udid_manager.h"
#include "platform/run/steps.h"
#include "roles/own_roles_manager.h"
#include "shell/places.h"
#include "shell/user_profile_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class Cast : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    SetScreenSize({1080, 1920});
    Await(UDIDManager::TryFetchAsync());
    Await(UserProfileManager::Instance().FetchUserProfileAsync());
    Await(roles().InitOwnRoles());
    LoadScene("MainRoom");
    Do("tap custom");
  }
  void TearDown() override {
    ClearWorld();
    SingletonHelper::DestroyAllInstance();
    FreeTheDead();
    LocalGame::TearDown();
  }
  static OwnRolesManager& roles() { return OwnRolesManager::Instance(); }
  static void Do(const std::string& steps) { Await(RunSteps(steps)); }
  static void LookAt(const char* rid) {
    Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToRole, .Role = JumpToRoleEventArgs{.BFRid = rid}});
  }
};

TEST_F(Cast, ChoosesWhoIsSeenInTheNextSong) {
  Await(roles().TryLoadSelectedPrefabAsync());
  const TemplatePtr fox = roles().roleObject;
  Do("tap list/0/0; tap chooseButton; tap tabs/1; tap list/0/0; tap chooseButton");
  EXPECT_TRUE(roles().IsDefaultBfUsing() && roles().IsDefaultGfUsing());
  ASSERT_TRUE(FramesUntil([] { return UserProfileManager::Instance().User()->GF->Rid == "__DEFAULT_GF__"; }));
  EXPECT_EQ(UserProfileManager::Instance().User()->BF->Rid, "__DEFAULT_BF__");
  Await(roles().TryLoadSelectedPrefabAsync());
  EXPECT_TRUE(roles().roleObject && roles().roleObject != fox);
}

TEST_F(Cast, KeepsPinnedSingersInFrontAndHidesOthers) {
  roles().AddRole({.Rid = "a", .Title = "A"});
  roles().AddRole({.Rid = "b", .Title = "B"});
  LookAt("b");
  Do("tap pinButton");
  EXPECT_EQ(roles().GetAniListByType(AniTypes::BF)[1]->Role.Rid, "b");
  ASSERT_TRUE(FramesUntil([&] { return !server.Served("/korvandel/role/action").empty(); }));
  EXPECT_EQ(Last("/korvandel/role/action").body["state"], Json(1));
  Do("tap pinButton; tap hideButton");
  EXPECT_EQ(roles().GetAniListByType(AniTypes::BF).size(), 3u);
  LookAt("b");  // a jump finds it all the same
  EXPECT_EQ(OwnRolesHelper::RarityOrder, 3);
  Do("tap chooseButton");
  EXPECT_EQ(roles().GetCustomBFModel("b")->ArrangeInfo->State, ArrangeStateInfoModel::ArrangeStateType::Default);
}

}  // namespace
}  // namespace game
