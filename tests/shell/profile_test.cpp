#include "foundation/exceptions.h"
#include "net/udid_manager.h"
#include "platform/net/http.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "shell/user_profile_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class Profile : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(player.FetchUserProfileAsync());
  }
  UserProfileManager& player = UserProfileManager::Instance();
  UserNameManager& name = UserNameManager::Instance();
};

TEST_F(Profile, ChangesARoleOnlyWhenTheServerDoes) {
  RoleModel role;
  role.Rid = "skipper";
  EXPECT_THROW(Await(player.UpdateGFAsync(role)), ServerException);
  EXPECT_EQ(player.User()->GF->Rid, "moon_keeper");
  role.Rid = "__DEFAULT_GF__";
  Await(player.UpdateGFAsync(role));
  EXPECT_EQ(player.User()->GF->Rid, "__DEFAULT_GF__");

  role.Rid = "rain_fox";
  Await(player.UpdateVSBattleBFsAsync({role}));
  const Json team = Last(ApiPaths::ONLINE_ROLE_CONFIG).body["battle_bfs"];
  ASSERT_EQ(team.Items().size(), 3u);
  EXPECT_EQ(team.Items()[0]["rid"].String(), role.Rid);
  EXPECT_TRUE(team.Items()[2].IsNull());
  EXPECT_EQ(Await(player.UpdateNameBoxAsync(UserNameManager::DEFAULT_BOX)), UpdateProfileResult::Success);
  EXPECT_EQ(player.User()->NameBox->boxId, UserNameManager::DEFAULT_BOX.boxId);  // own cards in matches show it
}

TEST_F(Profile, KeepsTheDecorationsAroundANewRole) {
  CustomBfModel chosen{.Role = *player.User()->BF};
  const auto place = chosen.Role.RoleLocationDecorInfoDict->find(DecorLocation::LeftBottom);
  place->second.RoleDecor.reset();  // lists of roles do not say what stands there
  Await(player.UpdateBFAsync(chosen));
  EXPECT_EQ(Last(ApiPaths::ONLINE_ROLE_CONFIG).body["bf"]["decors"]["7"]["did"], Json("neon_cat"));
  EXPECT_EQ(player.User()->BF->RoleLocationDecorInfoDict->at(place->first).RoleDecor->UniqueID(), "neon_cat");
}

TEST_F(Profile, KeepsWhatAnIncompleteOneLacks) {
  EXPECT_TRUE(Await(name.GetProfileModel(false)));
  const std::string screen_name = name.userName;
  EXPECT_NE(screen_name, "");
  EXPECT_EQ(name.userBoxModel->value().boxId, UserNameManager::DEFAULT_BOX.boxId);

  player.Profile->PlayCount = 7;
  player.Profile->user->ScreenName = "other";
  player.Profile->advProgress.reset();
  EXPECT_FALSE(Await(name.GetProfileModel(false)));
  EXPECT_EQ(name.userName.Get(), screen_name);
  player.Profile.reset();
  EXPECT_FALSE(Await(name.GetProfileModel(false)));
  EXPECT_EQ(UserInfoManager::GamePlayCount, 7);
}

TEST_F(Profile, IsAskedForFourTimes) {
  server.Fail(ApiPaths::USER_BOX_LIST, {.times = 0, .status = 500});
  EXPECT_FALSE(Await(name.GetBoxModelList()));
  EXPECT_EQ(server.Served(ApiPaths::USER_BOX_LIST).size(), 4u);
  EXPECT_THROW(Await(name.GetBoxModelList(false)), HttpError);
  EXPECT_EQ(server.Served(ApiPaths::USER_BOX_LIST).size(), 8u);
}

}  // namespace
}  // namespace game
