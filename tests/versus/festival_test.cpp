// Lantern Night on the versus tab: its card, its dialog and its end.

#include "meta/holiday/holiday.h"
#include "net/network_helper.h"
#include "platform/tree/scene.h"
#include "shell/purse.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

const std::string kIntroduction = "tap SeasonIntroduction/safe/next; tap SeasonIntroduction/safe/skip;";

class LanternNight : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Set("songs_alone", 0);
    Set("festival", "on");
    LoadScene("Splash");
  }
  void TearDown() override {
    LocalGame::TearDown();
    AppState::ServerTime = real_time_;
  }
  static bool Has(int wicks) {
    return FramesUntil([=] { return Holiday().Points == wicks; });
  }
  void MoveOn(int64_t ms) {
    server.Later(ms);
    AppState::ServerTime = [ms, now = AppState::ServerTime] { return now() + ms; };
  }
  const std::function<int64_t()> real_time_ = AppState::ServerTime;
};

TEST_F(LanternNight, TakesWicksForPrizes) {
  Do("home; tap versus;" + kIntroduction + "tap modes/holiday; tap days/list/0/claim; gone claim");
  EXPECT_TRUE(Has(50)) << "a day waited, so its page came first";
  Do("tap mill; tap payments/0; tap SimpleAlertDialog/panel/doneButton; gone SimpleAlertDialog");
  EXPECT_EQ(server.Served("/korvandel/battle/activity/reward").size(), 1u) << "the mill takes more";
  Await(NetworkHelper::TrySimplePostRequestAsync<Json>("/control/give", {}, Json::Object{{"prize", "wick 550"}}));
  Purse::Doubt();
  EXPECT_TRUE(Has(600));
  Do("tap payments/0; tap GiftDialog/takeButton; gone GiftDialog; tap maker; tap stall/list/2/buy;"
     "tap GetRewardDialog/panel/doneButton; gone GetRewardDialog");
  EXPECT_TRUE(Has(200));
}

TEST_F(LanternNight, OpensOnceItsBundleCanBeHad) {
  server.Fail("/content/bundles/festivals/*", {.times = 0, .status = 500});
  Do("home; tap versus;" + kIntroduction + "tap modes/holiday; tap ErrorDialog/panel/cancelButton; gone ErrorDialog");
  EXPECT_FALSE(FindVisible("HolidayDialog"));
  Do("tap modes/holiday; wait ErrorDialog");
  server.Recover();
  Do("tap ErrorDialog/panel/doneButton; wait HolidayDialog");
}

TEST_F(LanternNight, ShowsWhatItHasWithoutALookOfItsOwn) {
  Set("festival", "plain");
  Do("home; tap versus;" + kIntroduction + "tap modes/holiday; wait days; tap forTasks; wait tasks");
  EXPECT_TRUE(FindVisible("forWheel"));
  EXPECT_FALSE(FindVisible("forStall")) << "this kind has no stall";
}

TEST_F(LanternNight, InvitesOnceADayWhileItIsNew) {
  Do("wait MainRoom 60; tap SeasonAnnouncement/safe/battle;" + kIntroduction +
     "tap NoticeBoard/panel/doneButton; tap HolidayPopup/panel/closeButton; gone HolidayPopup;"
     "tap home; tap versus; wait battle; sleep 2");
  EXPECT_FALSE(FindVisible("HolidayPopup"));
  MoveOn(2 * devserver::kDay);  // in which the sides are counted once
  Do("tap home; tap versus; tap NoticeBoard/panel/doneButton; tap FactionDialog/panel/doneButton;"
     "tap HolidayPopup/panel/closeButton; gone HolidayPopup");
  Set("festival", "off");
  MoveOn(20 * devserver::kDay);
  Do("tap NoticeBoard/panel/doneButton; gone HolidayCover; sleep 2");  // the page hears by itself
  EXPECT_FALSE(FindVisible("HolidayPopup"));
}

}  // namespace
}  // namespace game
