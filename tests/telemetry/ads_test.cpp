// Advertisements from their configuration to what they earned.

#include "devserver/control.h"
#include "platform/system/services.h"
#include "telemetry/ad_config.h"
#include "telemetry/ad_helper.h"
#include "telemetry/ad_network.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

struct Network : AdNetwork {
  std::vector<std::string> loads;
  int failures = 0;
  bool seen = true;
  Task<> Start(std::string) override { co_return; }
  Task<AdInfo> Load(std::string unit, AdFormat) override {
    loads.push_back(unit);
    if (failures-- > 0) throw AdError(AdError::kNoFill, "no fill");
    co_return AdInfo{.unit = unit, .network = "n"};
  }
  Task<bool> Show(std::string) override { co_return seen; }
};

class AdUnits : public LocalGame {
 protected:
  void TearDown() override {
    LocalGame::TearDown();
    ConnectAds(nullptr);
    SetOutsideServices(nullptr);
  }
  Network network;
};

TEST_F(AdUnits, LoadUntilThereIsOneAndAgainAfterEachShow) {
  network.failures = 3;  // of the quick one, which has a head start
  ConnectAds(&network);
  EXPECT_FALSE(ADHelper::IsReady(ADPlacement::manual));
  StartAds();
  ASSERT_TRUE(
      FramesUntil([] { return ADHelper::IsReady(ADPlacement::fast) && ADHelper::IsReady(ADPlacement::manual); }));
  EXPECT_FALSE(ADHelper::IsReady(ADPlacement::open));  // unless an experiment asks for them
  const size_t loads = network.loads.size();
  EXPECT_TRUE(Await(ADHelper::Watch(ADPlacement::manual)));
  EXPECT_EQ(network.loads.size(), loads + 1);
  network.seen = false;  // closed early
  EXPECT_FALSE(Await(ADHelper::Watch(ADPlacement::manual)));
  EXPECT_TRUE(Await(ADHelper::Watch(ADPlacement::passive)));  // it promised nothing
}

TEST_F(AdUnits, TellWhatTheyEarnedByTheCent) {
  struct Analytics : Services {
    std::vector<std::string> told;
    Task<bool> Available() override { co_return true; }
    void SendEvent(const std::string& name, const Values& values) override {
      if (name == "Total_Ads_Revenue_001") told.push_back(values.at("value"));
    }
  } analytics;
  SetOutsideServices(&analytics);
  ConnectAds(&network);
  for (const double revenue : {0.004, 0.004, 0.003, 0.05}) network.paid({.revenue = revenue}, AdFormat::Rewarded);
  network.paid({.revenue = 1}, AdFormat::Open);
  EXPECT_TRUE(FramesUntil([&] { return analytics.told.size() == 2; }));
  EXPECT_EQ(analytics.told, (std::vector<std::string>{"0.011", "0.05"}));
}

TEST_F(AdUnits, AreThoseOfTheLastConfiguration) {
  const auto unit = [] { return KeptAdConfig()["manual_ad"]["reward_video"]["max"]["id"].String(); };
  const std::string built_in = unit();
  EXPECT_NE(built_in, "");
  Await(FetchAdConfig());  // the server offers none
  EXPECT_EQ(unit(), built_in);
  PlayerPrefsSaveManager::SetStringWithoutStore("GameADS.Config.Pref.Quenmarrow", R"({"manual_ad": {}})");
  EXPECT_EQ(unit(), "");
  Set("ads", true);
  Await(FetchAdConfig());
  EXPECT_EQ(unit(), "local_manual_ad");
}

}  // namespace
}  // namespace game
