#include "telemetry/ad_helper.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "net/app_run_helper.h"
#include "platform/run/time.h"
#include "platform/system/services.h"

namespace game {
namespace {

class Ads : public testing::Test {
 protected:
  void SetUp() override { PlayerPrefsSaveManager::DeleteAll(); }
  void TearDown() override {
    ADHelper::Service = nullptr;
    ADHelper::Loaded = [](ADPlacement) { return true; };
    SetOutsideServices(nullptr);
    PlayerPrefsSaveManager::DeleteAll();
  }
};

TEST_F(Ads, OfTheStartAreNeitherEarlyNorOften) {
  constexpr int64_t kSecond = 1000, kLong = 50000;
  const struct {
    int64_t launches, installed, shown, back;  // seconds ago
    bool can;
  } cases[] = {
      {6, kLong, kLong, kLong, true}, {5, kLong, kLong, kLong, false}, {6, 43100, kLong, kLong, false},
      {6, kLong, 179, kLong, false},  {6, kLong, 181, 11, true},       {6, kLong, kLong, 9, false},
  };
  for (const auto& c : cases) {
    const int64_t now = UnixTimeMs();
    AppRunHelper::LaunchCount = c.launches;
    AppRunHelper::InstallTime = now - c.installed * kSecond;
    ADHelper::OpenADShowTime = now - c.shown * kSecond;
    AppRunHelper::EnterBackTime = now - c.back * kSecond;
    EXPECT_EQ(ADHelper::CanShowOpenAds("cold"), c.can) << &c - cases;
  }
}

TEST_F(Ads, AQuickOneStandsInAndIsCounted) {
  struct Attribution : Services {
    std::vector<std::string> events;
    void SendAttribution(const std::string& event, const Values&) override { events.push_back(event); }
  } attribution;
  SetOutsideServices(&attribution);
  ADHelper::Service = [](ADPlacement placement) -> Task<bool> {
    EXPECT_EQ(placement, ADPlacement::fast);
    EXPECT_TRUE(ADHelper::IsADShowing());
    co_return true;
  };
  ADHelper::Loaded = [](ADPlacement placement) { return placement == ADPlacement::fast; };
  ADHelper::TotalImpressionManualADCount = 13;
  int seen = 0;
  for (int i = 0; i < 3; ++i) ADHelper::TryShow(ADPlacement::manual, [&](bool all) { seen += all; });
  EXPECT_EQ(seen, 3);
  EXPECT_FALSE(ADHelper::IsADShowing());
  EXPECT_EQ(ADHelper::TotalImpressionPassiveADCount, 3);
  EXPECT_EQ(std::ranges::count(attribution.events, "fast_ad_encount"), 3);
  EXPECT_EQ(std::ranges::count(attribution.events, "fast_ad_impression"), 3);
  EXPECT_EQ(std::ranges::count(attribution.events, "video_ad_impression_15"), 1);
}

}  // namespace
}  // namespace game
