// The page after a play, against the local server.

#include "devserver/songs.h"
#include "net/udid_manager.h"
#include "platform/run/steps.h"
#include "roles/own_roles_manager.h"
#include "shell/result_reports.h"
#include "shell/user_info_manager.h"
#include "solo/results/diamonds.h"
#include "solo/unlock.h"
#include "songs/play.h"
#include "songs/songs_manager.h"
#include "songs/stories_manager.h"
#include "telemetry/ad_helper.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

const auto kBegin = std::chrono::steady_clock::now();
double skipped = 0;

class ResultPage : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    ASSERT_TRUE(Await(SongsManager::Instance().Fetch()));
    Await(UserInfoManager::Instance().FetchAsync());
  }
  void TearDown() override {
    LocalGame::TearDown();
    ADHelper::Service = nullptr;
    SetMachineClock(nullptr);
  }

  static const StageModel& Song(int index) { return *SongsManager::Instance().mainStageModels.at(index); }
  static int Diamonds() { return UserInfoManager::Instance().diamond; }
  static ResultSummary Finished(const StageModel& song) {
    return {.sid = song.MetaModel.Sid, .perfect = 90, .blood = 50, .score = 9000, .progress = 100};
  }
  static void Finish(const StageModel& song) {
    Play::Begin({song, song.MetaModel.Sid});
    Play::Latest->results.push_back(Finished(song));
    LoadScene("EndRoom");
  }
  size_t Sent(const char* path) { return server.Served(path).size(); }
  // From the start of the game on. The song itself passes in a moment.
  static void Sing(std::initializer_list<const char*> road) {
    SetMachineClock(
        [] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - kBegin).count() + skipped; });
    LoadScene("Splash");
    for (const char* steps : road) {
      const auto task = RunSteps(steps);
      ASSERT_TRUE(FramesUntil([&] {
        for (int i = 0; i < 10 && ActiveScene() == "PlayRoom"; ++i) StepFrame(0.016), skipped += 0.016;
        return task.Ended();
      })) << steps;
      Await(task);
    }
  }
  // Long enough for one more request.
  static void Rest() { Do("sleep 0.5"); }
};

// The whole road, from the start of the game on.
TEST_F(ResultPage, ReportsASongOnceAndLeadsHomeAgain) {
  const int before = Diamonds(), plays = UserInfoManager::GamePlayCount;
  Sing({"wait MainRoom 60; tap songList/0/play; wait PlayRoom 60", "auto; wait EndRoom 300",
        "wait newRecord; tap GetRewardDialog/doneButton; tap RoleChallengeUnlockedDialog/closeButton",
        "tap FreeSongDialog/closeButton; tap returnHome; wait MainRoom"});
  EXPECT_GT(Diamonds(), before);
  EXPECT_EQ(UserInfoManager::GamePlayCount, plays + 1);
  EXPECT_EQ(Song(0).Achievement.TopProgress, 100);
  const auto reports = server.Served(ApiPaths::RESULT_REPORT);
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_TRUE(reports.front().accepted);
  EXPECT_EQ(reports.front().request.body["actual_bf"], Json("rain_fox"));  // who sang
}

TEST_F(ResultPage, TellsWhatAChallengeCounted) {
  Sing({"wait MainRoom 60; challenge rain_fox; tap RoleChallengeDialog/panel/doneButton; wait PlayRoom 60",
        "auto; wait RoleChallengeEndRoom 300; wait winner 60"});
  const Json report = server.Served(ApiPaths::RESULT_REPORT).front().request.body, counted = report["role_challenge"];
  EXPECT_EQ(report["game_mode"], Json("role_challenge"));
  EXPECT_EQ(counted["rid"], Json("rain_fox"));
  EXPECT_GT(counted["defend"].Int(), 5) << "shields that were caught";
  EXPECT_TRUE(counted["rpg_mode"].IsNull()) << "he isn't struck";
  EXPECT_EQ(OwnRolesManager::Instance().GetCustomBFModel("rain_fox")->Challenge->State, RoleChallengeState::Complete);
}

TEST_F(ResultPage, CountsAPlayOnceWhateverHappensToItsReport) {
  const struct {
    const char* what;
    devserver::Fault fault;
    size_t sends;
    bool won;
    int counted;
  } cases[] = {
      {"a lost reply", {.drop = true}, 2, true, 1},
      {"errors of the server", {.times = 3, .status = 500}, 4, true, 1},
      {"a refusal", {.code = 50}, 1, false, 1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int before = Diamonds(), plays = UserInfoManager::GamePlayCount;
    const size_t sent = Sent(ApiPaths::RESULT_REPORT);
    server.Fail(ApiPaths::RESULT_REPORT, c.fault);
    Finish(Song(0));
    ASSERT_TRUE(FramesUntil([&] {
      return Sent(ApiPaths::RESULT_REPORT) == sent + c.sends && UserInfoManager::GamePlayCount == plays + c.counted &&
             static_cast<bool>(FindVisible("diaZone")) == c.won;
    }));
    Rest();
    server.Recover();
    EXPECT_EQ(Sent(ApiPaths::RESULT_REPORT), sent + c.sends);
    EXPECT_EQ(UserInfoManager::GamePlayCount, plays + c.counted);
    EXPECT_EQ(Diamonds() > before, c.won);
    EXPECT_EQ(static_cast<bool>(FindVisible("diaZone")), c.won);
    const int known = Diamonds();
    Await(UserInfoManager::Instance().FetchAsync());
    if (c.won) EXPECT_EQ(Diamonds(), known);
  }
}

TEST_F(ResultPage, ShowsPrizesAtHomeToWhomHasLeftBeforeTheyCame) {
  server.Fail(ApiPaths::RESULT_REPORT, {.delay = 4});
  Finish(Song(0));
  Do("tap returnHome 20; wait MainRoom; wait GetRewardDialog 20");
}

TEST_F(ResultPage, KeepsAResultUntilTheServerHasJudgedIt) {
  const struct {
    const char* what;
    devserver::Fault fault;
    size_t sends;
  } cases[] = {{"an ill server", {.times = 0, .status = 500}, 4},
               {"an empty success", {.times = 0, .status = 204}, 4},
               {"a log-in that has expired", {.code = 15}, 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int before = Diamonds(), plays = UserInfoManager::GamePlayCount;
    const size_t sent = Sent(ApiPaths::RESULT_REPORT);
    server.Fail(ApiPaths::RESULT_REPORT, c.fault);
    Finish(Song(0));
    Do("wait waits");
    EXPECT_EQ(Sent(ApiPaths::RESULT_REPORT), sent + c.sends);
    EXPECT_EQ(Diamonds(), before);
    server.Recover();
    LoadScene("Splash");  // a new start, which leads home
    Do("wait MainRoom");
    ASSERT_TRUE(FramesUntil([&] { return UserInfoManager::GamePlayCount == plays + 1 && Diamonds() > before; }));
    Await(ResultReports::SendWaiting());
    EXPECT_EQ(Sent(ApiPaths::RESULT_REPORT), sent + c.sends + 1);
  }
}

TEST_F(ResultPage, ReportsAStoryOnlyWithTheSongThatEndedIt) {
  ASSERT_TRUE(Await(StoriesManager::Instance().Fetch()));
  const StoryModel story = *StoriesManager::Instance().mainStoryModels.at(0);
  const StageModel &first = story.ChapterModels.front().Stage, &last = story.ChapterModels.back().Stage;
  Play::Begin({story, last.MetaModel.Sid});
  Play::Latest->results.push_back(Finished(first));
  LoadScene("EndRoom");
  Rest();
  EXPECT_EQ(Sent(ApiPaths::RESULT_REPORT), 0u);

  Play::Latest->results.push_back(Finished(last));
  LoadScene("EndRoom");
  ASSERT_TRUE(FramesUntil([&] { return Sent(ApiPaths::RESULT_REPORT) == 1; }));
  const Json body = Last(ApiPaths::RESULT_REPORT).body;
  EXPECT_EQ(body["sid"], Json(last.MetaModel.Sid));
  EXPECT_EQ(body["story"]["score"], Json(18000));
  EXPECT_EQ(body["story"]["over"], Json(true));
}

TEST_F(ResultPage, UnlocksASongOnlyWhenTheServerConfirmsIt) {
  server.Do([&] { server.Common().Of<devserver::Locks>().songs = {Song(3).MetaModel.Aid}; });
  ASSERT_TRUE(Await(SongsManager::Instance().Fetch()));
  const StageModel& song = Song(3);
  ASSERT_TRUE(song.Restriction->Locked());
  server.Fail(ApiPaths::STAGE_UNLOCK, {.code = 50});
  EXPECT_FALSE(Await(Unlock(song)));
  EXPECT_TRUE(song.Restriction->Locked());
  EXPECT_TRUE(Await(Unlock(song)));
  EXPECT_FALSE(song.Restriction->Locked());
}

TEST_F(ResultPage, MultipliesDiamondsOnceForAnAd) {
  static int shown;
  shown = 0;
  ADHelper::Service = [](ADPlacement) -> Task<bool> { co_return ++shown > 1; };  // the first one is closed early
  Finish(Song(0));
  Play::Latest->gains->diamonds = 100;  // by a story's earlier songs, which aren't multiplied
  Do("wait getMoreButton; tap getMoreButton");
  Rest();
  EXPECT_EQ(Sent(ApiPaths::RESULT_REWARD), 0u);
  const std::string offered = Text(FindVisible("appendDiamondsText")).Get();

  const int before = Diamonds();
  server.Fail(ApiPaths::RESULT_REWARD, {.delay = 0.2});
  const Button more(FindVisible("getMoreButton"));
  more.part()->Click();
  more.part()->Click();
  Do("wait GetDiamDialog; tap doneButton");
  more.part()->Click();
  Rest();
  EXPECT_EQ(Sent(ApiPaths::RESULT_REWARD), 1u);
  EXPECT_EQ("+ " + std::to_string(Diamonds() - before), offered);
  const int known = Diamonds();
  Await(UserInfoManager::Instance().FetchAsync());
  EXPECT_EQ(Diamonds(), known);
}

TEST(Diamonds, MultiplyByTheZoneUnderTheCursor) {
  const std::pair<float, int> cases[] = {{-292, 0}, {-186.5f, 0}, {-186, 1}, {-102.5f, 1}, {-27.5f, 2}, {-27.4f, 3},
                                         {0, 3},    {27.5f, 4},   {102, 4},  {186.4f, 5},  {186.5f, 6}};
  for (const auto& [x, zone] : cases) EXPECT_EQ(RewardZone(x), zone) << x;
}

}  // namespace
}  // namespace game
