#include "playroom/gamepad_manager.h"

#include "devserver/belongings.h"
#include "foundation/hint_tags.h"
#include "net/udid_manager.h"
#include "platform/data/bundle.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "playroom/gamepad.h"
#include "playroom/lane_keys.h"
#include "shell/user_profile_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

GamePadBundleModel Earned(const std::string& tid, const std::string& arrow) {
  RewardModel reward{.Type = arrow.empty() ? RewardType::Diamond : RewardType::GamePadBundle};
  if (!arrow.empty()) reward.Arrow = ArrowModel{arrow, {}};
  return {GamePadBundleType::Task, TaskModel{.Tid = tid, .Rewards = {reward}}, {}, ""};
}

class GamePads : public LocalGame {
  void TearDown() override {
    GamePadAppearanceManager::DestroyImmediate();
    UserProfileManager::DestroyImmediate();
    HintTagHelper::CurrentModel = {};
    ClearWorld();
    LocalGame::TearDown();
  }
};

TEST_F(GamePads, TheFirstSkinWithThePlayersArrowIsSelected) {
  const GamePadBundleModel built_in;
  const struct {
    const char* arrow;
    std::vector<GamePadBundleModel> bundles;
    int selected;
  } cases[] = {
      {"neon", {built_in, Earned("a", "neon"), Earned("b", "neon")}, 1},
      {"gone", {Earned("a", "neon"), built_in}, 1},
      {"gone", {Earned("a", "neon")}, -1},
      {"__DEFAULT__", {Earned("a", "neon"), Earned("b", "")}, 1},  // pays no skin: stands for the built-in one
  };
  for (const auto& c : cases) {
    GamePadAppearanceInfos infos(c.bundles);
    UserModel user;
    user.Arrow = ArrowModel{c.arrow, {}};
    infos.UpdateSelectedByUserModel(&user);
    EXPECT_EQ(infos.SelectedBundle.Get(), c.selected < 0 ? nullptr : infos.Bundles[size_t(c.selected)]) << c.arrow;
  }
}

TEST_F(GamePads, AChoiceCountsOnceTheServerHasIt) {
  Await(UDIDManager::TryFetchAsync());
  server.Do([&] { server.Account(UDIDManager::AUID()).Of<devserver::Belongings>().since["arrow/neon"] = 0; });
  UserProfileManager::Instance().Profile = ProfileModel{.user = UserModel()};
  HintTagHelper::CurrentModel.newGamePadBundleTids.Add("a");
  const auto infos = std::make_shared<GamePadAppearanceInfos>(std::vector{GamePadBundleModel(), Earned("a", "neon")});
  const auto bundle = infos->Bundles[1];
  EXPECT_TRUE(bundle->HasRedDot);
  ASSERT_TRUE(Await(GamePadAppearanceInfos::PostUpdateSelected(infos, bundle, {})));
  EXPECT_EQ(Last("/korvandel/gamepad/config").body["arr_id"].String(), "neon");
  EXPECT_EQ(UserProfileManager::Instance().User()->Arrow->ArrowID, "neon");
  EXPECT_EQ(infos->SelectedBundle.Get(), bundle);
  EXPECT_FALSE(bundle->HasRedDot);
}

TEST_F(GamePads, ASkinComesInABundleAndMayLackLanes) {
  const std::string file = PrivateName(testing::TempDir() + "skin");
  const auto served = [&](const std::string& skin) {
    WriteFile(file, PackBundle({{"keyboard_note.txt", skin}}));
    return ArrowModel{"own", RemoteLocationModel{"file://" + file, Md5OfFile(file)}};
  };
  const ArrowModel skin = served("object skin\n  object lane2\n    box key size=50\n    box head size=60\n");
  const Object board = Object::Make("board");
  auto* keys = board.Add<LaneKeys>();
  keys->Dress(Await(GamePadResourceManager::LoadConfig(skin, {})));
  EXPECT_EQ(keys->KeyBoard(GameDetailKeyType::Third).Size(), (Vec2{50, 50}));
  EXPECT_EQ(keys->KeyBoard(GameDetailKeyType::First).Size(), (Vec2{220, 220}));
  EXPECT_FALSE(keys->NotePart(GameDetailKeyType::Third, "tail"));
  EXPECT_TRUE(keys->NotePart(GameDetailKeyType::First, "tail"));
  EXPECT_THROW(Await(GamePadResourceManager::LoadConfig(served("object skin\n  use Nothing\n"), {})), LayoutError);
  DeleteFile(file);
}

}  // namespace
}  // namespace game
