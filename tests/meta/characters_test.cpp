// The character page, the battle team and the entry effects, as a player uses them.

#include "devserver/belongings.h"
#include "devserver/roles.h"
#include "foundation/dialog.h"
#include "meta/characters/battle_team.h"
#include "meta/characters/entry_effects.h"
#include "net/app_config_manager.h"
#include "net/udid_manager.h"
#include "platform/ui/list.h"
#include "roles/team_roles.h"
#include "roles/wardrobe.h"
#include "shell/places.h"
#include "shell/user_info_manager.h"
#include "shell/user_profile_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class Cast : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(AppConfigManager::DidFinishLaunchAsync(15));
    Await(UserProfileManager::Instance().FetchUserProfileAsync());
    Await(roles().InitOwnRoles());
    LoadScene("MainRoom");
    Do("tap custom");
  }
  devserver::Belongings& belongings() {  // only between requests
    return server.Account(UDIDManager::AUID()).Of<devserver::Belongings>();
  }
  static UserModel& profile() { return *UserProfileManager::Instance().User(); }
  static OwnRolesManager& roles() { return OwnRolesManager::Instance(); }
  static std::string Around(const RoleModel& singer) {
    std::string all;
    for (const auto& [place, thing] : singer.ConvertBFToPostIntInfo()) all += thing;
    return all;
  }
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

TEST_F(Cast, RunsThroughManySingersWithABarThatHides) {
  for (int i = 0; i < 90; ++i) roles().AddRole({.Rid = std::to_string(i), .Title = std::to_string(i)});
  LookAt("rain_fox");
  const List list(FindVisible("RoleEditor/list"));
  EXPECT_FALSE(FindVisible("grip"));
  Do("drag RoleEditor/list 300; wait grip; drag grip -300");
  EXPECT_LT(list.Position(), 0.8f);
  EXPECT_GT(list.Position(), 0.1f);
  Do("gone grip 3");
}

TEST_F(Cast, DressesTheSinger) {
  Do("tap placeLeft; tap things/0/0; tap wearButton; tap backButton");  // nothing any more
  ASSERT_TRUE(FramesUntil([] { return Wardrobe::Instance().Worn(Wardrobe::kOwn).empty(); }));
  Do("tap placeRight; tap things/0/1; tap wearButton; gone LoadingMaskDialog");
  ASSERT_TRUE(FramesUntil([&] { return Last("/korvandel/role/config").body["bf"]["decors"]["9"].IsObject(); }));
  EXPECT_EQ(Last("/korvandel/role/config").body["bf"]["decors"].Text(), R"({"9":{"type":1,"did":"neon_cat"}})");

  server.Fail("/korvandel/role/config", {.times = 1, .code = 5, .message = "no"});
  Do("tap things/0/0; tap wearButton; tap cancelButton");  // the player doesn't try again
  EXPECT_EQ(Wardrobe::Instance().Worn(Wardrobe::kOwn).size(), 1u);
}

TEST_F(Cast, ShowsAnotherLookOfWhoHasRisen) {
  server.Do([&] { belongings().counts["ex/rain_fox"] = 2; });
  Await(roles().RefreshOwnRolesFromServer());
  LookAt("rain_fox");
  Do("tap looksButton; tap looks/0/1");
  ASSERT_TRUE(FramesUntil([] { return profile().BF->EXLevel == 2; })) << "it is the singer's look in play, too";
  EXPECT_EQ(Last("/korvandel/role/preview").body["type"], Json(0));
  EXPECT_EQ(OwnRolesManager::SelectedEXLevel, 2);
}

// It shows from then on: in songs, in battles, and after the next start.
TEST_F(Cast, ANewLookThatIsWonComesOnStage) {
  Await(roles().TryLoadSelectedPrefabAsync());
  const TemplatePtr before = roles().roleObject;
  RewardModel won;
  server.Do([&] {
    const devserver::Request request{.account = UDIDManager::AUID(), .server = &server};
    won = devserver::RoleReward(request, "rain_fox");
    devserver::Give(request, {won});
  });
  roles().AddRewardRole(won);
  Await(roles().TryLoadSelectedPrefabAsync());
  EXPECT_NE(roles().roleObject, before);
  EXPECT_EQ(OwnTeam().front().EXLevel, 2);
  EXPECT_EQ(Around(OwnTeam().front()), "neon_cat") << "who has chosen no team brings his singer as he is at home";
  Await(UserProfileManager::Instance().FetchUserProfileAsync());
  EXPECT_EQ(profile().BF->EXLevel, 2);
}

TEST_F(Cast, KeepsTheBattleTeam) {
  EditBattleTeam();
  Do("tap doneButton; tap tabs/1; tap list/0/1");  // what a team is, is told once
  EXPECT_FALSE(FindVisible("chooseButton")) << "he is the first already";
  Do("tap tabs/0; tap list/0/0; tap chooseButton; tap tabs/1; tap list/0/1; tap chooseButton; tap doneButton");
  ASSERT_TRUE(FramesUntil([] { return profile().BattleBFs[1].has_value(); }));
  EXPECT_EQ(profile().BattleBFs[0]->Rid, "__DEFAULT_BF__");
  EXPECT_EQ(profile().BattleBFs[1]->Rid, "rain_fox");
  EXPECT_FALSE(profile().BattleBFs[2]);

  EditBattleTeam();
  Do("tap tabs/1; tap placeLeft; tap things/0/1; tap wearButton; tap backButton");
  Await(UserProfileManager::Instance().FetchUserProfileAsync());  // it comes by itself now and then
  server.Fail("/korvandel/role/config", {.times = 1, .code = 5, .message = "no"});
  Do("tap doneButton; wait cancelButton");
  Await(UserProfileManager::Instance().FetchUserProfileAsync());  // as the line is back
  Do("tap doneButton");
  ASSERT_TRUE(FramesUntil([] { return Around(*profile().BattleBFs[1]) == "neon_cat"; }));

  const size_t told = server.Served("/korvandel/role/config").size();
  EditBattleTeam();
  Do("tap doneButton; sleep 0.2");
  EXPECT_EQ(server.Served("/korvandel/role/config").size(), told) << "nothing has changed";

  server.Fail("/korvandel/role/config", {.times = 1, .code = 5, .message = "no"});
  EditBattleTeam();
  Do("tap tabs/1; tap list/0/0; tap chooseButton; tap doneButton; tap cancelButton");
  EXPECT_EQ(TeamRoles::Instance().Now()[1]->Rid, "rain_fox");
}

TEST_F(Cast, BuysAndWearsAnEntryEffect) {
  server.Do([&] { belongings().counts["diamond"] = 1000; });
  Await(UserInfoManager::Instance().FetchAsync());
  ShowEntryEffects();
  Do("tap grid/1/0; tap buyButton; tap ConfirmPurchaseDialog/panel/doneButton; gone ConfirmPurchaseDialog; wait inUse");
  Do("tap grid/0/0; tap wearButton; tap doneButton");
  ASSERT_TRUE(FramesUntil([] { return profile().EntryEffects[0].has_value(); }));
  EXPECT_EQ(profile().EntryEffects[0]->EFID, Last("/korvandel/shop/goods/purchase").body["efids"][size_t(0)].String());
  EXPECT_EQ(profile().EntryEffects[1]->EFID, "__VIP_ENTRY__");
  EXPECT_LT(UserInfoManager::Instance().diamond, 1000);

  UserInfoManager::Instance().diamond = 3;
  ShowEntryEffects();
  Do("tap grid/1/1; tap buyButton; wait DiamondNotEnoughDialog");
  DialogManager::DismissAllDialog();
  Do("gone EntryEffectsDialog");
}

}  // namespace
}  // namespace game
