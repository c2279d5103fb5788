#include "versus/hub/season_background.h"
#include "foundation/app_state.h"

#include "devserver/config.h"
#include "devserver/content.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class FestivalBackground : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    server.Do([this] {
      HolidayBackgroundReplacementModel own, common;
      own.BackgroundPrefabPack.emplace().Name = "lanterns";
      own.BackgroundPrefabPack->Android = Publish("lanterns");
      common.BackgroundPack.emplace().Android = Publish("vs_panel_bg");
      server.Common().Of<devserver::DynamicConfig>().sections.Set(
          "holiday_background_replacement", Json::Object{{"own", WriteJson(own)}, {"common", WriteJson(common)}});
    });
    Await(AppConfigManager::DidFinishLaunchAsync(6));
    Await(AppDynamicConfigManager::DidFinishLaunchAsync(6));
  }
  void TearDown() override {
    LocalGame::TearDown();
    AppState::Season = nullptr;
  }
  RemoteLocationModel Publish(const std::string& picture) {
    return devserver::Published({.server = &server}, picture,
                                [=] { return PackBundle({{picture + ".txt", "object " + picture + "\n"}}); });
  }
};

TEST_F(FestivalBackground, TakesThePlaceOfTheSeasons) {
  const Object place = Object::Make("background");
  auto* background = place.Add<SeasonBackground>();
  const struct {
    const char* activity;
    int64_t ends_in;
    const char* shown;
  } kCases[] = {{"own", -1000, "lanterns"},
                {"common", 60'000, "vs_panel_bg"},
                {"common", -1000, "VersusBackground"},
                {"none", 60'000, "VersusBackground"}};
  for (const auto& [activity, ends_in, shown] : kCases) {
    SCOPED_TRACE(shown);
    AppState::Season = std::make_shared<VSSeasonModel>(VSSeasonModel{
        .SeasonID = 30,
        .Told = Json::Object{
            {"activity", Json::Object{{"activity_id", activity}, {"close_ts", AppState::ServerTime() + ends_in}}}}});
    Await(background->Refresh());
    EXPECT_TRUE(FramesUntil([&, name = shown] { return place.ChildCount() == 1 && place.Child(0).Name() == name; }));
  }
}

}  // namespace
}  // namespace game
