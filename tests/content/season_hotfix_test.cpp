#include "content/season_hotfix_manager.h"

#include "devserver/config.h"
#include "devserver/content.h"
#include "foundation/app_state.h"
#include "models/season.h"
#include "net/app_dynamic_config_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class SeasonHotfixes : public LocalGame {
 protected:
  void TearDown() override {
    LocalGame::TearDown();
    AppState::Season = nullptr;
  }
  void Publish(int season) {
    SeasonHotfixBundleConfigModel config;
    server.Do([&] {
      config.Main.emplace().Name = "hotfix";
      config.Main->Android = devserver::Published({.server = &server}, "hotfix" + std::to_string(season), [=] {
        return PackBundle({{"hotfix.json", R"({"seasonPanelOverride":"panel)" + std::to_string(season) + "\"}"}});
      });
      Json& sections = server.Common().Of<devserver::DynamicConfig>().sections;
      Json seasons = sections["season_hotfix_bundle"];
      sections.Set("season_hotfix_bundle", seasons.Set(std::to_string(season), WriteJson(config)));
    });
  }
};

TEST_F(SeasonHotfixes, FollowTheSeason) {
  Publish(30);
  Publish(31);
  Await(AppDynamicConfigManager::DidFinishLaunchAsync(6));
  SeasonHotfixManager& manager = SeasonHotfixManager::Instance();
  EXPECT_FALSE(Await(manager.Main.LoadAsync()));  // no season is known

  AppState::Season = std::make_shared<VSSeasonModel>(VSSeasonModel{.SeasonID = 30});
  manager.StartPreload();
  const SeasonHotfixPtr first = Await(manager.Main.LoadAsync());
  ASSERT_TRUE(first);
  EXPECT_EQ(first->overrides["seasonPanelOverride"].String(), "panel30");
  EXPECT_EQ(Await(manager.Main.LoadAsync()), first);
  EXPECT_FALSE(Await(manager.TeamVS.LoadAsync()));
  EXPECT_EQ(server.Served("/content/*").size(), 1);

  AppState::Season = std::make_shared<VSSeasonModel>(VSSeasonModel{.SeasonID = 31});
  EXPECT_EQ(Await(manager.Main.LoadAsync())->overrides["seasonPanelOverride"].String(), "panel31");
  EXPECT_EQ(ListFiles(AssetPathCenter::SeasonHotfixMainDirectory).size(), 1);
  manager.Main.TryRelease();
  EXPECT_FALSE(manager.Main.CachedAsset());
}

}  // namespace
}  // namespace game
