#include "roles/wardrobe.h"

#include "playroom/play_report.h"
#include "shell/user_profile_manager.h"
#include "songs/play.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using enum DecorLocation;

class Dressing : public LocalGame {
 protected:
  static RoleDecorModel Thing(const std::string& did) {
    return {.Type = RoleDecorType::Decor, .Decor = DecorModel{.Did = did}};
  }
  // Places above and to the left, where `did` stands.
  static RoleModel Singer(const std::string& did) {
    RoleModel::DecorDict places{{CenterTop, {.supportDecorFlags = MFlag::Role_Decor}},
                                {LeftBottom, {.supportDecorFlags = MFlag::Role_Decor, .RoleDecor = Thing(did)}}};
    return {.Rid = "bf", .RoleLocationDecorInfoDict = places};
  }
  static std::string Shown(const Wardrobe::Things& things) {  // "2a 7b "
    std::string shown;
    for (const auto& [location, thing] : things) shown += std::to_string(int(location)) + thing.UniqueID() + ' ';
    return shown;
  }
  Wardrobe& wardrobe = Wardrobe::Instance();
};

TEST_F(Dressing, AThingStandsAtOnePlace) {
  auto& profile = UserProfileManager::Instance();
  profile.Profile = ProfileModel{.user = UserModel{.BF = Singer("a"), .BattleBFs = {Singer("a"), Singer("b")}}};
  profile.ProfileFetched();
  EXPECT_EQ(Shown(wardrobe.Tried(Wardrobe::kOwn)), "7a ");
  EXPECT_EQ(Shown(wardrobe.Worn(1)), "7b ");

  wardrobe.Try(Wardrobe::kOwn, CenterTop, Thing("a"));
  EXPECT_EQ(Shown(wardrobe.Tried(Wardrobe::kOwn)), "2a ");
  wardrobe.StopTrying();
  EXPECT_EQ(Shown(wardrobe.Tried(Wardrobe::kOwn)), "7a ");

  wardrobe.Wear(1, CenterTop, Thing("a"));  // taken from the first of the team, not from the own singer
  EXPECT_EQ(Shown(wardrobe.Worn(0)), "");
  EXPECT_EQ(Shown(wardrobe.Worn(1)), "2a 7b ");
  EXPECT_EQ(Shown(wardrobe.Worn(Wardrobe::kOwn)), "7a ");
  EXPECT_EQ(wardrobe.WhereWorn(0, "a"), (Wardrobe::Place{1, CenterTop}));

  RoleModel narrow = Singer("");
  narrow.RoleLocationDecorInfoDict->erase(CenterTop);
  wardrobe.KeepFitting(1, narrow);
  EXPECT_EQ(Shown(wardrobe.Worn(1)), "7b ");
}

TEST_F(Dressing, StandsInTheReportOfAPlay) {
  OwnRolesManager::Instance().selectedRole->Role = Singer("");
  wardrobe.Wear(Wardrobe::kOwn, LeftBottom, Thing("h"));
  wardrobe.Wear(Wardrobe::kOwn, RightBottom, Thing("g"));  // the singer has no such place
  const Json body = PlayReport::Body({}, {});
  EXPECT_EQ(body["decors"].Text(), R"({"7":"h"})");
  EXPECT_TRUE(body["bf"].IsString() && body["gf"].IsString() && body["revive"].IsString());
}

}  // namespace
}  // namespace game
