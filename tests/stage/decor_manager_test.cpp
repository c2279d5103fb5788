#include "stage/decor_manager.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "platform/data/files.h"
#include "playroom/play_report.h"
#include "songs/play.h"
#include "roles/own_roles_manager.h"
#include "shell/user_profile_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using enum DecorLocation;

class Decors : public LocalGame {
 protected:
  void TearDown() override {
    DecorManager::TeamRole = team_role;
    SingletonHelper::DestroyAllInstance();
    FreeTheDead();
    LocalGame::TearDown();
  }
  const std::function<std::optional<RoleModel>(BFTeamMemberType, bool)> team_role = DecorManager::TeamRole;

  // What stands at the three places: an id, "-" for the choice of nothing, "." for no choice, "" for no place.
  static std::string Shown(const DecorManager::Choices& choices) {
    std::string shown;
    for (const auto& [location, choice] : choices)
      shown += !choice ? "." : choice->UniqueID().empty() ? "-" : choice->UniqueID();
    return shown;
  }
  static RoleModel Wearing(const std::string& did, int64_t accepts = MFlag::Role_Decor) {
    const RoleDecorModel decor{.Type = RoleDecorType::Decor, .Decor = DecorModel{.Did = did}};
    return {.Rid = "bf",
            .RoleLocationDecorInfoDict =
                RoleModel::DecorDict{{LeftBottom, {.supportDecorFlags = accepts, .RoleDecor = decor}}}};
  }
  const DecorModel hat{.Did = "h"}, nothing{.Did = OwnRolesManager::NO_ORNAMENTS};
  const RoleModel gf{.Rid = "g"}, no_gf{.Rid = OwnRolesManager::DEFAULT_GF_RID};
};

TEST_F(Decors, FollowTheProfileAndTheEditor) {
  DecorManager& decors = DecorManager::Instance();
  auto& profile = UserProfileManager::Instance();
  profile.Profile = ProfileModel{.user = UserModel{.BF = Wearing("a"), .BattleBFs = {Wearing("b"), std::nullopt}}};
  profile.ProfileFetched();
  EXPECT_EQ(Shown(decors.common.saved), ".a.");
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF1].preview), ".b.");
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF3].saved), "");

  const struct {
    const DecorModel* decor;
    const RoleModel* role;
    const char* shown;
    bool is_default;
  } choices[] = {{&hat, nullptr, "ha.", false},
                 {nullptr, &gf, "ga.", true},
                 {&nothing, nullptr, "-a.", true},
                 {nullptr, &no_gf, "-a.", true},
                 {nullptr, nullptr, "a.", false}};
  for (const auto& c : choices) {
    decors.SetDecorForCommonBF(CenterTop, c.decor, c.role, false);
    EXPECT_EQ(Shown(decors.common.saved), c.shown);
    EXPECT_EQ(decors.UseDefault(CenterTop, DecorPanelType::NormalDecor, BFTeamMemberType::BF1), c.is_default)
        << c.shown;
  }
  decors.SetDecorForCommonBF(LeftBottom, &hat, nullptr, true);
  EXPECT_EQ(decors.DecorUseLocationDuringNormalEditing("h"), LeftBottom);
  EXPECT_EQ(decors.DecorUseStatusDuringCommonBFEditing("h"), DecorLocation::None) << "only tried on";
  decors.RemoveNormalSpecifyDecor(LeftBottom);
  EXPECT_EQ(Shown(decors.common.preview), "a.");
}

TEST_F(Decors, LeaveATeamWhoseRoleDoesNotTakeThem) {
  DecorManager& decors = DecorManager::Instance();
  DecorManager::TeamRole = [](auto, bool) { return std::optional(Wearing("")); };
  decors.SetDecorForBattleBF(BFTeamMemberType::BF1, LeftBottom, &hat, nullptr, false);
  decors.SetDecorForBattleBF(BFTeamMemberType::BF2, LeftBottom, &hat, nullptr, false);
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF1].saved), "h");
  decors.SetDecorForBattleBF(BFTeamMemberType::BF2, LeftBottom, nullptr, &gf, true);
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF2].preview), ".");
  EXPECT_EQ(decors.DecorUseLocationDuringBattleBFsEditing("h", false), std::pair(BFTeamMemberType::BF1, LeftBottom));
  decors.RemoveDecorIfContainsForBattleBfs("h", RoleDecorType::Decor);
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF1].preview), ".-.");
  EXPECT_EQ(Shown(decors.team[BFTeamMemberType::BF2].preview), ".h.") << "one place at a time";
}

TEST_F(Decors, StandInTheReportOfAPlay) {
  OwnRolesManager::Instance().selectedRole->Role = Wearing("a");
  DecorManager::Instance().SetDecorForCommonBF(LeftBottom, &hat, nullptr, false);
  DecorManager::Instance().SetDecorForCommonBF(CenterTop, &hat, nullptr, false);  // the role has no such place
  const Json body = PlayReport::Body({}, {});
  EXPECT_EQ(body["decors"].Text(), R"({"7":"h"})");
  EXPECT_TRUE(body["bf"].IsString() && body["gf"].IsString() && body["revive"].IsString());
}

TEST_F(Decors, TellWhyARoomHasNone) {
  server.Fail("/korvandel/battle/room/config", {.code = 42, .message = "dismissed"});
  EXPECT_THROW(Await(DecorManager::GetRoomConfigAsync("")), UnexpectedException);
  EXPECT_THROW(Await(DecorManager::GetRoomConfigAsync("7")), ServerException);
  EXPECT_EQ(Last("/korvandel/battle/room/config").Query("room_id"), "7");
}

TEST_F(Decors, KeepTheFilesOfLateWhenSpaceIsScarce) {
  const std::string folder = PersistentDirectory() + "/role/decor";
  DeleteDirectory(folder);
  MakeDirectory(folder);
  for (int i = 0; i < 63; ++i) {
    const std::string path = folder + '/' + std::to_string(100 + i);
    WriteFile(path, "x");
    StampAccess(path, 1'000'000 - i * 1000);
  }
  DecorManager::CleanAssetIfNeed(300, 300);
  EXPECT_EQ(ListFiles(folder).size(), 63u);
  DecorManager::CleanAssetIfNeed(299, 300);
  EXPECT_EQ(ListFiles(folder).size(), 60u);
  EXPECT_TRUE(FileExists(folder + "/100") && !FileExists(folder + "/162"));
  DeleteDirectory(folder);
}

}  // namespace
}  // namespace game
