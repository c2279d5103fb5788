#include "stage/role_decor_container.h"
#include "foundation/app_state.h"
#include "models/season.h"

#include <gtest/gtest.h>

#include "net/app_config_manager.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/data/preferences.h"
#include "stage/play_room_decor_asset.h"
#include "tests/net/local_game.h"
#include "tests/stage/figures.h"

namespace game {
namespace {

class Container : public testing::Test {
 protected:
  void SetUp() override {
    Prefs().SetText("Qz.ACM.ACNK", R"({"status": 1, "data": {"decor_enable": true}})");
    AppConfigManager::DestroyImmediate();
    container = Object::Make("container").Add<RoleDecorContainer>();
    container->LoadRoleFinishEvent = [this](auto&, const RoleModel& role, Object) { log += role.Rid + ' '; };
    container->LoadDecorFinishEvent = [this](auto&, DecorLocation at, const RoleDecorModel& decor, Object) {
      log += decor.UniqueID() + '@' + std::to_string(int(at)) + ' ';
    };
  }
  void TearDown() override {
    ClearWorld();
    Prefs().Delete("Qz.ACM.ACNK");
    SingletonHelper::DestroyAllInstance();
    FreeTheDead();
    DeleteDirectory(folder);
  }

  const std::string folder = PrivateName(testing::TempDir() + "role_bundles");
  RemoteLocationModel Served(const std::string& name, const Bundle& bundle = Figures()) const {
    std::map<std::string, std::string> parts;
    for (const std::string& part : bundle.Names()) parts[part] = *bundle.Take(part);
    MakeDirectory(folder);
    WriteFile(folder + '/' + name, PackBundle(parts));
    return {"file://" + folder + '/' + name, Md5OfFile(folder + '/' + name)};
  }

  // A role with places above and to its left, and a decoration for the first one.
  RoleModel Role(const std::string& rid) const {
    RoleModel role{.Rid = rid, .AnimationAsset = Served(rid)};
    role.RoleLocationDecorInfoDict = RoleModel::DecorDict{{DecorLocation::CenterTop, {.anchor = {0.3f, 2}}},
                                                          {DecorLocation::LeftBottom, {.anchor = {-1, 0}}}};
    return role;
  }
  RoleDecorModel Decor(const std::string& did) const {
    DecorModel decor{.Did = did, .AnimationAsset = Served(did)};
    decor.Locations = {{DecorLocation::LeftBottom, {9, 9}}, {DecorLocation::CenterTop, {-0.1f, 0.2f}}};
    return {.Type = RoleDecorType::Decor, .Decor = decor};
  }
  Object At(DecorLocation location) const { return container->GetDecorPart(location)->ContentGameObject; }

  bool Logged(const std::string& expected) {
    FramesUntil([&] { return log.size() >= expected.size(); });
    for (int i = 0; i < 20; ++i) StepFrame(0.016);
    EXPECT_EQ(log, expected);
    return std::exchange(log, "") == expected;
  }

  RoleDecorContainer* container = nullptr;
  std::string log;
};

TEST_F(Container, LoadsARoleAndPutsDecorationsAroundIt) {
  const RoleDecorContainer::DecorDict decors{{DecorLocation::CenterTop, Decor("hat")},
                                             {DecorLocation::RightBottom, Decor("cat")}};  // the role has no such place
  container->LoadRoleWithDecor(Role("a"), decors);
  EXPECT_FALSE(container->GetRolePart()->IsContentValid());
  ASSERT_TRUE(Logged("a hat@2 "));
  const Vec2 hat = At(DecorLocation::CenterTop).Position();
  EXPECT_NEAR(hat.x, 1 + 0.3 - 0.1, 1e-5);  // the figure's own place, the role's and the decoration's
  EXPECT_NEAR(hat.y, 2 + 0.2, 1e-5);

  container->LoadRoleWithDecor(Role("a"), decors);
  EXPECT_TRUE(Logged("")) << "all of it is there";
  container->LoadRoleWithDecor(Role("a"), {{DecorLocation::CenterTop, Decor("crown")}});
  EXPECT_TRUE(Logged("crown@2 "));
  container->LoadRoleWithDecor(Role("b"), {});
  EXPECT_FALSE(container->GetRolePart()->IsContentValid());
  EXPECT_FALSE(At(DecorLocation::CenterTop));
  EXPECT_TRUE(Logged("b "));

  // What was replaced is not there, so it is loaded again.
  container->LoadRoleWithDecor(Role("c"), {});
  EXPECT_TRUE(Logged("c "));
  container->UpdateRoleFromPrefab(Template::Take(Figures(), "BF_B"), false);
  container->LoadRoleWithDecor(Role("c"), {});
  EXPECT_TRUE(Logged("c "));
  container->LoadRoleWithDecor({}, {});
  EXPECT_FALSE(container->GetRolePart()->IsContentValid());
}

TEST_F(Container, LeavesOutADecorationThatCannotBeHad) {
  RoleModel role = Role("a");
  (*role.RoleLocationDecorInfoDict)[DecorLocation::CenterTop].RoleDecor = Decor("hat");
  DeleteFile(folder + "/hat");
  const auto around = Await(PlayRoomDecorAsset::LoadPrefabs(role));
  EXPECT_FALSE(around->DecorPrefabs.at(DecorLocation::CenterTop).prefab);
}

TEST_F(Container, TriesAgainUntilTheRoleIsThereAndShowsTheLatest) {
  RoleModel late = Role("late");
  MoveFile(folder + "/late", folder + "/elsewhere");
  container->LoadRole(late, AniTypes::BF);
  EXPECT_TRUE(Logged(""));
  MoveFile(folder + "/elsewhere", folder + "/late");
  EXPECT_TRUE(Logged("late "));

  container->LoadRole(Role("first"), AniTypes::BF);
  container->LoadRole(Role("second"), AniTypes::BF);
  EXPECT_TRUE(Logged("second "));
}

TEST_F(Container, FitsUnderALimit) {
  container->UpdateRoleFromPrefab(Template::Take(Figures(), "BF_A"), false);  // from 0 to 3, in the middle 1
  const auto bounds = [&] { return container->GetRolePart()->GetSpriteBounds(); };
  container->ResizeIfNeed();
  EXPECT_EQ(bounds(), (Rect{0, 0, 2, 3}));
  container->tallest = 1.5f;
  container->ResizeIfNeed();
  EXPECT_EQ(bounds(), (Rect{0.5f, 0, 1, 1.5f}));
  container->ResizeIfNeed();
  EXPECT_EQ(bounds(), (Rect{0.5f, 0, 1, 1.5f}));
  EXPECT_EQ(container->GetVSInfoPosition(true), (Vec2{1, 1.5f}));
}

TEST_F(Container, LiesInALayerOfItsOwnAndItsCharacters) {
  container->UpdateRoleFromPrefab(Template::Take(Figures({{"Front.txt", "object Front layer=5"}}), "Front"), false);
  container->UpdateOrder();
  EXPECT_EQ(container->object.Order(), 5);
  container->UpdateOrder(2);
  EXPECT_EQ(container->object.Order(), 7);
  container->UpdateRoleFromPrefab(Template::Take(Figures(), "BF_A"), false);
  container->UpdateOrder();
  EXPECT_EQ(container->object.Order(), 3);
}

TEST_F(Container, TurnsRoundWithWhatItWears) {
  container->UpdateRoleFromPrefab(Template::Take(Figures(), "BF_A"), false);
  container->UpdateDecorFromPrefabWithAnchors(DecorLocation::CenterTop, Template::Take(Figures(), "Decor"), {});
  auto* bf = container->GetRoleAnimator<SingerAnimator>();
  ASSERT_TRUE(bf);
  EXPECT_EQ(container->GetRoleAnimator<PartnerAnimator>(), nullptr) << "the first who asks decides";
  for (const auto& [left, x, moves] : {std::tuple(true, -1.f, "rightSuccess"), {false, 1.f, "leftSuccess"}}) {
    container->SetRoleMirror(left);
    container->SetDecorMirror(left);
    bf->Sing(0, true);
    EXPECT_EQ(Move(bf->object), moves);
    for (const Object& turned : {bf->object, At(DecorLocation::CenterTop)}) EXPECT_EQ(turned.WorldPosition().x, x);
  }
}

TEST_F(Container, RidesASkateboardInItsSeason) {
  const auto seen = [&](const char* name) {
    const Object found = container->object.FindBelow(name);
    return found && found.ActiveInTree();
  };
  const auto season = std::make_shared<VSSeasonModel>();
  season->Theme = VSSeasonModel::ThemeType::RunSeason;
  AppState::Season = season;
  AppState::Mode = PlayMode::MatchOffline;
  const auto figures = Figures({{"Rider.txt", "object Rider tag=Parkour\n  object accessory1\n  object arm"}});
  container->RefreshSkateboard(Ranks::Legend, false);
  container->UpdateRoleFromPrefab(Template::Take(figures, "BF_A"), false);
  EXPECT_TRUE(seen("700") && seen("ejector") && !seen("topEjector") && !seen("800"));
  for (const bool left : {true, false}) {
    container->SetDecorMirror(left);
    EXPECT_EQ(container->object.FindBelow("Skateboard").WorldPosition().x, left ? -1.6f : 1.6f) << "under the feet";
  }
  container->RefreshSkateboard(Ranks::Vantarch, false);
  EXPECT_TRUE(seen("800") && seen("topEjector") && !seen("ejector"));
  container->UpdateRoleFromPrefab(Template::Take(figures, "Rider"), false);
  EXPECT_FALSE(seen("Skateboard")) << "it brings a vehicle of its own";
  container->SetFlying(false);
  EXPECT_TRUE(!seen("accessory1") && seen("arm"));
  AppState::Mode = PlayMode::Stage;
  container->UpdateRoleFromPrefab(Template::Take(figures, "Rider"), false);
  EXPECT_TRUE(seen("accessory1"));
  container->RefreshSkateboard(Ranks::Vantarch, true);
  EXPECT_FALSE(seen("Skateboard"));
  AppState::Season = nullptr;
}

TEST_F(Container, FollowsAnEffectAndIsAsBeforeAfterIt) {
  container->UpdateRoleFromPrefab(Template::Take(Figures(), "BF_A"), false);
  const Object figure = container->GetRolePart()->ContentGameObject;
  const auto effect = AnimatorController::Parse("effect", R"(Idle
ShowEffect 1
  . x 0:2 1:2
  . y 0:3 1:3
  . color 0:#808080 1:#808080
  frame scale 0:2 1:2
  layer x 0:20 1:20
)");
  StepFrame(0.1);
  EXPECT_EQ(figure.Parent().Tint(), Tone()) << "without an effect";
  RoleMoves& moves = *container->GetRolePart()->moves;
  int number = moves.Begin({}, effect);
  StepFrame(0.1), StepFrame(0.1);
  EXPECT_LT((figure.Position() - Vec2{3, 3}).Length(), 1e-5);
  EXPECT_EQ(figure.Parent().Scale(), (Vec2{2, 2}));
  EXPECT_NEAR(figure.Parent().Tint().by.r, 0.5, 0.01);
  EXPECT_EQ(container->object.Order(), 23);
  moves.End(number);
  EXPECT_EQ(figure.Position(), (Vec2{1, 0}));
  EXPECT_EQ(figure.Parent().Scale(), (Vec2{1, 1}));
  EXPECT_EQ(figure.Parent().Tint(), Tone());
  EXPECT_EQ(container->object.Order(), 3);

  number = moves.Begin({.disableSpriteRendererColorTransfer = true,
                        .disableContainerTransformTransfer = true,
                        .disabledSpriteRendererTransformTransferType = BaseEffectConfig::Position},
                       effect);
  StepFrame(0.1), StepFrame(0.1);
  EXPECT_EQ(figure.Position(), (Vec2{1, 0}));
  EXPECT_EQ(figure.Parent().Scale(), (Vec2{1, 1}));
  EXPECT_EQ(figure.Parent().Tint(), Tone());
  figure.SetPosition({3, 0});  // somebody else does
  moves.End(number);
  EXPECT_EQ(figure.Position(), (Vec2{3, 0}));
}

}  // namespace
}  // namespace game
