// Whole starts of the game against its local server, also those that go wrong.

#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "net/app_run_helper.h"
#include "net/udid_manager.h"
#include "platform/data/preferences.h"
#include "platform/run/steps.h"
#include "platform/system/services.h"
#include "shell/login_manager.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "songs/play.h"
#include "songs/songs_manager.h"
#include "tests/shell/whole_game.h"

namespace game {
namespace {

double clock_by_hand = 0;

using Start = WholeGame;

TEST_F(Start, LeadsHomeAndKnowsThePlayer) {
  ASSERT_TRUE(ReachesHome());
  EXPECT_EQ(UserInfoManager::Instance().diamond, 300);
  EXPECT_NE(UserNameManager::Instance().userName.Get(), "");
  EXPECT_EQ(SceneHelper::GetPrevSceneName(), "Splash");

  const int64_t launches = AppRunHelper::LaunchCount;
  LoginManager::RestartApp();
  ASSERT_TRUE(FramesUntil([] { return SceneHelper::IsInScene("Splash"); }));
  ASSERT_TRUE(ReachesHome());
  EXPECT_EQ(AppRunHelper::LaunchCount, launches);
  EXPECT_EQ(server.Served(ApiPaths::UDID).size(), 1u);
}

TEST_F(Start, APickedSongLoadsAndLeadsHomeAgain) {
  ASSERT_TRUE(ReachesHome());
  ASSERT_TRUE(Await(SongsManager::Instance().Fetch()));
  const StageModel song = *SongsManager::Instance().CurrentStageModels().front();
  SceneHelper::TryShowPlayRoomWithLoading(song, song.MetaModel.Sid, "list");
  ASSERT_TRUE(FramesUntil([] { return SceneHelper::IsInScene("PlayRoom"); }));
  EXPECT_EQ(AppState::App.Get(), AppLocation::MainFree);
  EXPECT_EQ(AppState::Game.Get(), GameLocation::PlayRoom);
  EXPECT_EQ(SceneHelper::GetPrevSceneName(), "Loading");
  SceneHelper::ShowMainList();
  ASSERT_TRUE(ReachesHome());
  EXPECT_EQ(AppState::App.Get(), AppLocation::TabMain);
  EXPECT_FALSE(Play::Latest->stage);
}

TEST_F(Start, AsksToTryAgainWhatFailed) {
  for (const char* path : {ApiPaths::UDID, ApiPaths::TIME_SYNC, ApiPaths::USER_WEALTH, ApiPaths::V2_USER_PROFILE}) {
    SCOPED_TRACE(path);
    server.Fail(path, {.times = 0, .drop = true});
    Kill();
    Run();
    ASSERT_TRUE(Shows("ErrorDialog"));
    server.Recover();
    RunSteps("tap doneButton");
    ASSERT_TRUE(ReachesHome());
    EXPECT_FALSE(FindVisible("ErrorDialog"));
  }
}

TEST_F(Start, FollowsTheLinkOfAServersMessage) {
  PlayerPrefsSaveManager::SetString("ServerPrompt.Kept",
                                    R"({"message": "New songs!", "open_url": "local://shop", "repeat": true})");
  server.Fail("/common/prompt", {.drop = true});
  ASSERT_TRUE(Shows("SimpleAlertDialog"));
  RunSteps("tap doneButton");
  EXPECT_TRUE(FramesUntil([] { return AppState::App == AppLocation::TabShop; }));
}

TEST_F(Start, BeginsAnewWhenTheLogInIsRefused) {
  server.Fail(ApiPaths::USER_WEALTH, {.code = 15});
  ASSERT_TRUE(Shows("SignedOutDialog"));
  EXPECT_EQ(UDIDManager::AUID(), "");
  EXPECT_FALSE(FindVisible("ErrorDialog"));
  Prompt::Alert("Please log in.");  // who asked may show the refusal, too
  RunSteps("tap SignedOutDialog/panel/buttons/doneButton");
  ASSERT_TRUE(FramesUntil([] { return !FindVisible("SignedOutDialog"); }));
  AppEvents::LoginRefused();  // a late answer to the session that has ended
  ASSERT_TRUE(ReachesHome());
  EXPECT_TRUE(UDIDManager::IsReady());
  EXPECT_FALSE(FindVisible("SimpleAlertDialog"));
}

TEST_F(Start, IsSoundWheneverTheLastRunWasKilled) {
  std::string device;
  for (int frames = 1; frames < 30; frames += 3) {
    SCOPED_TRACE(frames);
    Frames(frames);
    Kill();
    PlayerPrefsSaveManager::ReadData();
    EXPECT_EQ(UDIDManager::UDID().empty(), UDIDManager::AUID().empty());
    if (!device.empty()) EXPECT_EQ(UDIDManager::UDID(), device);
    device = UDIDManager::UDID();
    Run();
  }
  EXPECT_NE(device, "");
  EXPECT_TRUE(ReachesHome());
}

TEST_F(Start, SavesOnPauseAndRefreshesOnReturn) {
  ASSERT_TRUE(ReachesHome());
  const auto asked = [&] { return server.Served(ApiPaths::USER_WEALTH).size(); };
  const size_t before = asked();
  SetMachineClock([] { return clock_by_hand; });
  const PlayerPrefNormalInt mark{"Start.Mark", 0};
  HintTagHelper::CurrentModel.hasShownLoginTips = true;
  for (const double away : {1., 5., 11.}) {  // seconds; those within ten of the last refresh bring none
    clock_by_hand += away;
    mark = mark + 1;
    PauseApp(true);
    EXPECT_TRUE(AppRunHelper::IsInBackground);
    PauseApp(false);
  }
  SetMachineClock(nullptr);
  EXPECT_TRUE(FramesUntil([&] { return asked() >= before + 2; }));
  Frames(20);
  EXPECT_EQ(asked(), before + 2);
  Kill();
  PlayerPrefsSaveManager::ReadData();
  EXPECT_EQ(mark, 3);

  mark = 4;
  Run();
  Frames(1);
  mark = 5;
  QuitApp();
  Kill();
  PlayerPrefsSaveManager::ReadData();
  EXPECT_EQ(mark, 5);
  HintTagHelper::Init();
  EXPECT_TRUE(HintTagHelper::CurrentModel.hasShownLoginTips);
}

TEST_F(Start, TellsOnceThatThePlayerCameBackTheNextDay) {
  struct Attribution : Services {
    std::vector<std::string> events;
    void SendAttribution(const std::string& event, const Values&) override { events.push_back(event); }
  } attribution;
  SetOutsideServices(&attribution);
  constexpr int64_t kDay = 86400000;
  for (const auto& [age, told] : {std::pair(kDay - 60000, 0), {kDay + 1000, 1}, {2 * kDay, 1}}) {
    AppRunHelper::SetFirstLaunchTime(UnixTimeMs() - age);
    PlayerPrefsSaveManager::Save();
    End();
    Run();
    ASSERT_TRUE(ReachesHome());
    EXPECT_EQ(std::ssize(attribution.events), told) << age;
  }
  SetOutsideServices(nullptr);
}

}  // namespace
}  // namespace game
