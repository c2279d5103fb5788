#include "battle/holiday_coins.h"

#include "devserver/config.h"
#include "devserver/content.h"
#include "foundation/app_state.h"
#include "models/season.h"
#include "net/app_dynamic_config_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class TheHoliday : public LocalGame {
 protected:
  // Names the bundle to the game, as the festival "lanterns".
  void Hold(const std::string& bundle, const std::map<std::string, std::string>& parts) {
    server.Do([&] {
      const auto file = devserver::Published({.server = &server}, bundle, [&] { return PackBundle(parts); });
      server.Common().Of<devserver::DynamicConfig>().sections.Set(
          "holiday_activity",
          Json::Object{
              {"lanterns", Json::Object{{"playroom_config", WriteJson(RemoteBundleItemModel{{file}, "coin"})}}}});
    });
    Await(AppDynamicConfigManager::Instance().FetchAsync(5));
  }
  void TearDown() override {
    AppState::Season = nullptr;
    LocalGame::TearDown();
  }
};

TEST_F(TheHoliday, BringsItsCoinsToTheBattlesOfItsSeason) {
  Hold("coins", {{"coin_light.txt", "object gold\n"}, {"coin_dark.txt", "object silver\n"}});
  EXPECT_FALSE(Await(HolidayCoins::Load()));
  AppState::Season = std::make_shared<VSSeasonModel>(
      VSSeasonModel{.Told = Json::Object{{"activity", Json::Object{{"activity_id", "lanterns"}}}}});
  const auto coins = Await(HolidayCoins::Load());
  ASSERT_TRUE(coins && coins->light && coins->dark);
  EXPECT_EQ(coins->dark->Name(), "coin_dark");
  EXPECT_FALSE(coins->sound);

  server.Fail("/content/*", {.times = 0, .status = 500});
  Hold("other coins", {});
  EXPECT_FALSE(Await(HolidayCoins::Load()));
}

}  // namespace
}  // namespace game
