#include "roles/own_roles_manager.h"

#include <gmock/gmock.h>

#include "devserver/content.h"
#include "net/udid_manager.h"
#include "platform/net/http.h"
#include "playroom/play_report.h"
#include "shell/purse.h"
#include "shell/user_profile_manager.h"
#include "songs/play.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using testing::Contains;
using testing::ElementsAre;

class OwnRoles : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    Await(UserProfileManager::Instance().FetchUserProfileAsync());
  }
  void TearDown() override {
    Restart();
    LocalGame::TearDown();
  }
  static void Restart() {
    SingletonHelper::DestroyAllInstance();
    FreeTheDead();
  }
  static OwnRolesManager& roles() { return OwnRolesManager::Instance(); }
  static std::vector<std::string> Listed(AniTypes type = AniTypes::BF) {
    std::vector<std::string> rids;
    for (const OwnRole& entry : roles().GetAniListByType(type)) rids.push_back(entry->Role.Rid);
    return rids;
  }
  static void Win(const char* reward) { roles().AddRewardRole(ParseJson<RewardModel>(reward)); }

  RoleModel Publish(const std::string& rid, const std::map<std::string, std::string>& parts) {
    RoleModel role{.Rid = rid};
    server.Do([&] {
      role.AnimationAsset = devserver::Published({.server = &server}, rid, [&] { return PackBundle(parts); });
    });
    return role;
  }
};

TEST_F(OwnRoles, AreKeptForAStartWithoutTheServer) {
  Await(roles().InitOwnRoles());
  const auto partners = Listed(AniTypes::Gf);
  EXPECT_EQ(partners.front(), "__DEFAULT_GF__");
  EXPECT_THAT(partners, Contains("moon_keeper"));
  EXPECT_EQ(OwnRolesManager::SelectedRoleRid.Get(), "rain_fox");
  EXPECT_FALSE(roles().IsDefaultBfUsing());

  Restart();
  server.Fail(ApiPaths::OWN_ROLE, {.times = 0, .status = 500});
  const size_t before = server.Served(ApiPaths::OWN_ROLE).size();
  Await(roles().InitOwnRoles());
  EXPECT_EQ(server.Served(ApiPaths::OWN_ROLE).size(), before + 6);
  EXPECT_EQ(Listed(AniTypes::Gf), partners);
  EXPECT_TRUE(roles().IsDefaultBfUsing()) << "without a profile";

  Restart();
  PlayerPrefsSaveManager::SetStringWithoutStore("OwnRolesManager.OWN_BFS", "{spoilt");
  EXPECT_THAT(Listed(), ElementsAre("__DEFAULT_BF__"));
  EXPECT_EQ(Listed(AniTypes::Gf), partners);
}

TEST_F(OwnRoles, AreToldToAProfileThatLacksThem) {
  Await(roles().InitOwnRoles());
  UserProfileManager::Instance().User()->BF.reset();
  Await(roles().PostCacheSelectRoleIfNeed());
  const Json sent = Last(ApiPaths::ONLINE_ROLE_CONFIG).body;
  EXPECT_EQ(sent["bf"]["rid"].String(), "rain_fox");
  EXPECT_TRUE(sent["gf"].IsNull());
  EXPECT_EQ(UserProfileManager::Instance().User()->BF->Rid, "rain_fox");
  Await(roles().PostCacheSelectRoleIfNeed());
  EXPECT_EQ(server.Served(ApiPaths::ONLINE_ROLE_CONFIG).size(), 1u);
}

TEST_F(OwnRoles, AreListedAsThePlayerSortsThem) {
  for (const char* reward : {R"({"role":{"rid":"a","rarity_v2":10}})", R"({"role":{"rid":"b","rarity_v2":30}})",
                             R"({"role":{"rid":"c","rarity_v2":20}})", R"({"role":{"rid":"d"}})",
                             R"({"role":{"rid":"a","rarity_v2":10}})", R"({"role":{"rid":"x","type":9}})"})
    Win(reward);
  using State = ArrangeStateInfoModel::ArrangeStateType;
  int64_t won = 0;
  for (const char* rid : {"a", "b", "c", "d"}) roles().GetCustomBFModel(rid)->Restriction->UnlockTs = ++won;
  roles().GetCustomBFModel("d")->ArrangeInfo = {State::Pinned, 1};
  roles().GetCustomBFModel("c")->ArrangeInfo = {State::Hidden, 2};
  const std::pair<int, std::vector<std::string>> cases[] = {{0, {"d", "a", "b"}},
                                                            {1, {"d", "b", "a"}},
                                                            {2, {"d", "b", "a"}},
                                                            {3, {"d", "a", "b", "c"}},
                                                            {7, {"d", "a", "b"}}};
  for (auto [order, wanted] : cases) {
    OwnRolesHelper::RarityOrder = order;
    wanted.insert(wanted.begin(), "__DEFAULT_BF__");
    EXPECT_EQ(Listed(), wanted) << order;
  }
  EXPECT_EQ(roles().GetOwnedAndMaxCount({.rids = {"a", "c", "z"}}), std::pair(2, 3));
}

TEST_F(OwnRoles, RiseInTheirEXLevels) {
  const auto full = ParseJson<RoleModel>(R"({"rid":"nova","ex_level":1,"ex_roles":[{"rid":"nova","ex_level":2}]})");
  EXPECT_EQ(roles().GetOwnedAndMaxCount({.rids = {"nova"}}), std::pair(-1, -1));
  EXPECT_EQ(roles().GetUnlockType(full), EXUnlockType::None);
  const auto win = [&](int level) {
    roles().AddRewardRole({.Role = full, .UnlockedEXLevel = level, .BFPreview = RoleStatePreviewModel{level, 1}});
  };
  win(1);
  const OwnRole held = roles().GetCustomBFModel("nova");
  held->ArrangeInfo->State = ArrangeStateInfoModel::ArrangeStateType::Pinned;
  EXPECT_EQ(roles().GetUnlockType(full), EXUnlockType::Upgrade);
  EXPECT_EQ(LookOf(RewardModel{.Type = RewardType::Role, .Role = full, .UnlockedEXLevel = 1}).badge, "▲");
  const RewardModel another{.Type = RewardType::Role, .Role = full};
  EXPECT_EQ(roles().ConstructRewardedRoleForDisplay(another)->EXLevel, 2);
  win(2);
  EXPECT_EQ(roles().GetUnlockType(full), EXUnlockType::Max);
  EXPECT_EQ(roles().ConstructRewardedRoleForDisplay(another)->EXLevel, 2);
  EXPECT_EQ(held->ConstructPreviewingBF()->EXLevel, 2) << "who holds the entry sees it";
  EXPECT_EQ(held->ArrangeInfo->State, ArrangeStateInfoModel::ArrangeStateType::Pinned);
  roles().AddRewardRole({.Role = full.exRoles->at(0), .UnlockedEXLevel = 2, .BFPreview = RoleStatePreviewModel{2, 1}});
  EXPECT_EQ(held->ConstructPreviewingBF()->EXLevel, 2) << "the reward brought this look only";
  EXPECT_EQ(Listed().size(), 2u);
}

TEST_F(OwnRoles, ShowWhatTheirBundlesHold) {
  const RoleModel role =
      Publish("singer", {{"bf_play.txt", "object bf_play"}, {"bf_play_giant_ugoku.txt", "object g"}});
  const auto transfers = [&] { return server.Served("/content/*").size(); };
  server.Fail("/content/*", {.times = 3, .spoil = true});
  const OwnRoleAssetsModel look = Await(roles().TryLoadPrefabAsync(role, AniTypes::BF));
  EXPECT_TRUE(look.prefab && look.giantPrefab && !look.defendPrefab);
  EXPECT_EQ(transfers(), 4u);
  EXPECT_EQ(Await(roles().LoadPrefabAsync(role, AniTypes::BF)).prefab, look.prefab);

  // The eighth one after it takes its place; the file stays.
  for (int i = 0; i < 8; ++i) {
    RoleModel other = role;
    other.EXLevel = i;
    Await(roles().LoadPrefabAsync(other, AniTypes::BF));
  }
  EXPECT_NE(Await(roles().LoadPrefabAsync(role, AniTypes::BF)).prefab, look.prefab);
  EXPECT_EQ(transfers(), 4u);

  const RoleModel lost = Publish("lost", {});
  server.Fail("/content/*", {.times = 5, .status = 500});
  EXPECT_THROW(Await(roles().LoadPrefabAsync(lost, AniTypes::BF)), HttpError);
  EXPECT_FALSE(Await(roles().TryLoadPrefabAsync(lost, AniTypes::BF)).prefab);
  EXPECT_EQ(transfers(), 9u);
  EXPECT_FALSE(Await(roles().LoadPrefabAsync(std::nullopt, AniTypes::BF)).prefab);
  EXPECT_TRUE(Await(roles().LoadPrefabAsync(roles().DefaultGfModel()->Role, AniTypes::Gf)).IsDefault);

  Await(roles().InitOwnRoles());
  Await(roles().TryLoadSelectedPrefabAsync());
  EXPECT_TRUE(roles().deathObject && roles().deathAudio);
}

TEST_F(OwnRoles, StandInTheReportOfAPlay) {
  Await(roles().InitOwnRoles());
  StageModel stage;
  stage.MetaModel = {.Sid = "song", .assetFlag = StageMetaModel::SupportCustomBF};
  Play::Begin({stage, "song"});
  const Json body = PlayReport::Body(*Play::Latest, {.sid = "song"});
  const std::pair<const char*, const char*> wanted[] = {{"bf", "rain_fox"},
                                                        {"gf", "moon_keeper"},
                                                        {"revive", "night_moth"},
                                                        {"actual_bf", "rain_fox"},
                                                        {"actual_gf", "__DEFAULT_GF__"}};
  for (const auto& [name, rid] : wanted) EXPECT_EQ(body[name].String(), rid) << name;
  EXPECT_EQ(body["decors"].Text(), R"({"7":"neon_cat"})");
  EXPECT_EQ(body["exbf_level"], Json(1));
}

}  // namespace
}  // namespace game
