// The road around a ranked match, from the tab and back, against the local server.

#include "battle/match.h"
#include "devserver/control.h"
#include "devserver/listener.h"
#include "devserver/rooms.h"
#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "net/udid_manager.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "realtime/link.h"
#include "shell/login_manager.h"
#include "shell/user_info_manager.h"
#include "tests/devserver/client.h"
#include "tests/net/local_game.h"
#include "versus/arena/arena.h"
#include "versus/hub/last_match.h"
#include "versus/ranked/replay.h"

namespace game {
namespace {

const auto kBegin = std::chrono::steady_clock::now();
double skipped = 0;

class VersusRoad : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    SetMachineClock(
        [] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - kBegin).count() + skipped; });
    Set("songs_alone", 0);
    AppState::ServerTime = [real = real_time_] { return real() + static_cast<int64_t>(skipped * 1000); };
    LoadScene("Splash");
    Do("wait MainRoom 60; tap SeasonAnnouncement/safe/battle; tap SeasonIntroduction/safe/next; tap "
       "SeasonIntroduction/safe/skip;"
       "tap NoticeBoard/panel/doneButton; gone NoticeBoard");
  }
  void TearDown() override {
    LocalGame::TearDown();
    frame_length = 0.016;
    SetMachineClock(nullptr);
    AppState::ServerTime = real_time_;
  }
  // The song passes in a moment.
  void Do(const std::string& steps) {
    const auto task = RunSteps(steps);
    auto last = std::chrono::steady_clock::now();
    ASSERT_TRUE(FramesUntil([&] {
      const auto now = std::chrono::steady_clock::now();
      const double took = std::chrono::duration<double>(now - std::exchange(last, now)).count();
      if (with_others_) frame_length = std::clamp(took, 0.001, 0.1);
      for (int i = 0; i < 10 && ActiveScene() == "BattleRoom"; ++i) StepFrame(0.016), skipped += 0.016;
      return task.Ended();
    })) << steps;
    Await(task);
  }
  bool with_others_ = false;  // the server waits for them in real time: a frame lasts as long as it takes
  static std::string Said(const char* label) { return Text(FindVisible(label)).Get(); }
  const std::function<int64_t()> real_time_ = AppState::ServerTime;
};

TEST_F(VersusRoad, LeadsToAStarAndBack) {
  EXPECT_TRUE(FindVisible("background/sides")) << "the season's own picture";
  server.Fail("/korvandel/battle/report", {.drop = true});  // the reply is lost, the match is counted
  Do("tap battle; wait BattleRoom 60; auto; wait ErrorDialog 300; tap doneButton; wait VersusPlayRoomEnd 60");
  EXPECT_EQ(Said("verdict"), I18N::Text("vs_you_win"));
  EXPECT_FALSE(LastMatch::Entered);
  Do("tap ok; wait MainRoom; wait GetRewardDialog 60; tap GetRewardDialog/panel/doneButton; gone GetRewardDialog");
  EXPECT_EQ(ShownStanding::Load().rank.Star, 1);
  EXPECT_EQ(server.Served("/korvandel/battle/report").size(), 2u);
  EXPECT_TRUE(server.Served("/korvandel/battle/process/report").back().accepted);
}

// A shield holds the star that would go out, a booster brings more for a match that was won, and a new season is no fall.
TEST_F(VersusRoad, ShowsWhatEachMatchChanges) {
  const std::string take = "tap GetRewardDialog/panel/doneButton; gone GetRewardDialog;";
  Do("ranked won;" + take +
     "ranked won; wait stars/1/lit; ranked lost; tap GetRewardDialog/panel/doneButton; sleep 1;" + take + "sleep 3");
  EXPECT_EQ(ShownStanding::Load().rank.Star, 1);
  Do("ranked lost; wait guard; gone guard; ranked won; tap StarBoosterDialog/panel/doneButton; gone StarBoosterDialog;"
     "wait stars/1/lit; sleep 3");
  EXPECT_EQ(ShownStanding::Load().shields, 0);
  server.Later(28 * devserver::kDay);
  AppState::ServerTime = [now = AppState::ServerTime] { return now() + 28 * devserver::kDay; };
  Do("tap SeasonIntroduction/safe/next; tap SeasonIntroduction/safe/skip; tap lastSeason/SeasonEnd/panel/button;" +
     take + "tap NoticeBoard/panel/doneButton");
  EXPECT_EQ(ShownStanding::Load().rank.Star, 0);
}

// Who leaves the tab before he has seen a reward finds it there again.
TEST_F(VersusRoad, KeepsRewardsForTheTab) {
  Do("ranked won; wait GetRewardDialog 30; room; wait PrepareRoom; sleep 3");
  EXPECT_FALSE(FindVisible("GetRewardDialog"));
  EXPECT_TRUE(server.Served("/korvandel/battle/reward").empty());
  Rooms::Instance().BackToTab();
  Do("wait MainRoom; tap GetRewardDialog/panel/doneButton; gone GetRewardDialog; sleep 1");
  EXPECT_EQ(server.Served("/korvandel/battle/reward").size(), 1u);
}

// Two who search at the same time meet: the player, and another one.
class LiveRival : public VersusRoad {
 protected:
  void SetUp() override {
    VersusRoad::SetUp();
    with_others_ = true;
    AskAsRival("user/profile/v2");
    home_ = std::make_unique<Link>(server.SocketOrigin() + "/ws/home", Params{{"auid", "rival"}},
                                   LinkRules{.first = LinkRules::Until::Open});
    Await(home_->Open());
    Do("tap battle; wait VersusLoading");
  }
  void Come() {
    const Json season = AskAsRival("battle/season")["season_id"];
    const Json found = AskAsRival("battle/match/v2", "&season_id=" + season.Text());
    ASSERT_EQ(found["type"], Json(1));
    rival_ = std::make_unique<Link>(found["ws_url"].String(), Params{{"auid", "rival"}},
                                    LinkRules{.first = LinkRules::Until::Start});
  }
  void Sing() {
    Come();
    Await(rival_->Open());
    Await(rival_->Ask(WSMessageType::ResourceLoadUpdate, Json::Object{{"loading_progress", 100}}));
    Do("wait BattleRoom 60");
  }
  void TearDown() override {
    rival_.reset();
    home_.reset();
    VersusRoad::TearDown();
  }
  Json AskAsRival(const std::string& what, const std::string& query = "") {
    return devserver::AskData(server.Origin() + "/korvandel/" + what + "?auid=rival" + query);
  }
  std::unique_ptr<Link> home_, rival_;
};

TEST_F(LiveRival, IsMetInARankedMatch) {
  Sing();
  EXPECT_EQ(Match::Current->mode, PlayMode::MatchOnline);
  Await(rival_->Ask(WSMessageType::GameResultReport,
                    Json::Object{{"result", Json::Object{{"sid", Match::Current->stage.Sid}}}}));
  Do("auto; wait VersusPlayRoomEnd 300");
  EXPECT_EQ(Said("verdict"), I18N::Text("vs_you_win"));
  EXPECT_FALSE(LastMatch::Entered);
  Do("tap ok; wait MainRoom; wait GetRewardDialog 60; tap GetRewardDialog/panel/doneButton; gone GetRewardDialog");
  EXPECT_EQ(ShownStanding::Load().rank.Star, 1);
}

TEST_F(LiveRival, HoldsNobodyWhoHasGivenUpTheSearch) {
  Do("tap cancel");
  ASSERT_EQ(ActiveScene(), "VersusLoading") << "on his way out";
  Come();
  Do("wait MainRoom; sleep 1");
  EXPECT_FALSE(Rooms::Instance().Current());
}

TEST_F(LiveRival, IsAwaitedUntilTheServerEndsTheSearch) {
  Do("tap cancel; wait battle");
  server.Fail("/ws/room 920", {.message = "No boats tonight."});
  Do("tap battle; wait SimpleAlertDialog/panel/doneButton 10");
  EXPECT_EQ(Said("SimpleAlertDialog/panel/messageLabel"), "No boats tonight.");
}

TEST_F(LiveRival, IsNotAwaitedInARoomThatIsGone) {
  bool waited = false;
  ASSERT_TRUE(FramesUntil([&] {
    server.Do([&] { waited |= !std::exchange(server.Common().Of<devserver::Rooms>().all, {}).empty(); });
    return waited;
  }));
  server.Live().CutSockets();
  Do("wait SimpleAlertDialog/panel/doneButton 10");
  EXPECT_EQ(Said("SimpleAlertDialog/panel/messageLabel"), "There is no such room.");
}

TEST_F(LiveRival, CostsNothingWhenTheServerEndsTheMatch) {
  Sing();
  Rooms::Instance().Current()->link->Received(
      {.type = WSMessageType::GameEndInLoading,
       .payload = Json::Object{{"event_detail", Json::Object{{"text", "Closed for today"}}}}});
  Do("auto; wait SimpleAlertDialog/panel/doneButton 300; tap SimpleAlertDialog/panel/doneButton; wait MainRoom");
  EXPECT_FALSE(LastMatch::Entered);
}

TEST_F(VersusRoad, LeadsToARecordWhenNobodyElseSearches) {
  with_others_ = true;
  devserver::AskData(server.Origin() + "/korvandel/user/profile/v2?auid=idle");
  Link home(server.SocketOrigin() + "/ws/home", {{"auid", "idle"}}, {.first = LinkRules::Until::Open});
  Await(home.Open());
  AppState::Mode = PlayMode::Adventure;  // whose songs load in another way
  Do("tap battle; wait BattleRoom 60");
  EXPECT_EQ(AppState::Mode, PlayMode::MatchOffline);
}

// Against a boss with recorded mates: to the reward of a first win, and into the next fight.
TEST_F(VersusRoad, LeadsToABossAndTheNextOne) {
  with_others_ = true;
  Do("tap modes/bossfight; tap WeeklyBossesDialog/panel/buttons/doneButton");
  Do("tap PrepareRoom/go; wait BattleRoom 60; auto; wait BattleEnd 300");
  EXPECT_EQ(Said("verdict"), I18N::Text("vs_you_win"));
  Do("tap BattleEnd/safe/ok; wait PrepareRoom 60; tap BossRewardDialog/panel/buttons/doneButton;"
     "gone BossRewardDialog; tap SimpleAlertDialog/panel/buttons/cancelButton; tap PrepareRoom/go; wait LoadingRoom "
     "60");
}

TEST_F(VersusRoad, TellsWhyThereIsNoMatch) {
  const struct {
    const char* path;
    devserver::Fault fault;
    const char* text;
    const char* code;
    bool counts;  // the match was entered, and is settled by the tab
  } kCases[] = {{"/korvandel/battle/match/v2", {.code = 37}, "operation_too_often", "", false},
                {"/korvandel/battle/match/v2", {.status = 500}, "vs_network_error", "\nError Code: 500", false},
                {"/korvandel/battle/process/resource/v2", {.status = 404}, "vs_network_error", "", true},
                {"/korvandel/battle/match/action", {.status = 500}, "vs_network_error", "\nError Code: 500", false}};
  for (const auto& [path, fault, text, code, counts] : kCases) {
    SCOPED_TRACE(path);
    server.Later(5000);  // between two searches
    server.Fail(path, fault);
    Do("tap battle; wait SimpleAlertDialog 60");
    EXPECT_EQ(Said("SimpleAlertDialog/panel/messageLabel"), I18N::Text(text) + code);
    Do("tap doneButton; gone SimpleAlertDialog; wait MainRoom");
    if (counts) {
      Do("wait notice/VersusNotice/panel/button");
      EXPECT_EQ(Said("notice/VersusNotice/panel/message"), I18N::Text("vs_last_not_loaded"));
      Do("tap notice/VersusNotice/panel/button");  // the server knows that it was not the player's fault
    }
    Do("wait battle");
  }
  EXPECT_EQ(server.Served("/korvandel/battle/match/error").back().request.body["error"].Int(), 1);
}

// Whoever signs out in the middle has given up. Whoever plays here next never hears of it.
TEST_F(VersusRoad, EndsWithTheAccountThatBeganIt) {
  Do("tap battle; wait BattleRoom 60; sleep 3");
  PauseApp(true);
  PauseApp(false);
  const std::string account = UDIDManager::AUID();
  Await(LoginManager::SignOut());
  const auto report = server.Served("/korvandel/battle/report").back().request;
  EXPECT_EQ(report.account, account);
  EXPECT_EQ(report.body["battle"]["result_status"], Json(1));
  EXPECT_FALSE(LastMatch::Entered || ShownStanding::Load().Known());
  EXPECT_NE(UDIDManager::AUID(), account);
}

// Whoever closes the game instead of trying again has still won.
TEST_F(VersusRoad, KeepsTheResultOfAMatchThatReachedItsEnd) {
  server.Fail("/korvandel/battle/report", {.status = 500});
  Do("tap battle; wait BattleRoom 60; auto; wait ErrorDialog 300");
  Await(LoginManager::SignOut());
  const Json battle = server.Served("/korvandel/battle/report").back().request.body["battle"];
  EXPECT_EQ(battle["result_status"], Json(0));
  EXPECT_EQ(battle["result"], Json(2));
}

// Whatever the server says of its end, and even after a restart.
TEST_F(VersusRoad, CountsAMatchWhoseReportCameLate) {
  server.Fail("/korvandel/battle/match/action", {.times = 0, .code = 6});
  server.Fail("/korvandel/battle/report", {.status = 503});
  Do("tap battle; wait BattleRoom 60; auto; wait ErrorDialog 300");
  const int before = UserInfoManager::Instance().diamond;
  LoadScene("Splash");  // the player has closed the game
  Do("wait Splash");
  DialogManager::DismissAllDialog();
  Do("wait MainRoom 60; tap versus; wait notice/VersusNotice/panel/button");
  EXPECT_EQ(Said("notice/VersusNotice/panel/message"), I18N::Text("vs_last_not_counted"));
  Do("tap notice/VersusNotice/panel/button; tap GetRewardDialog/panel/doneButton; gone GetRewardDialog; wait battle");
  EXPECT_GT(UserInfoManager::Instance().diamond, before);
  EXPECT_FALSE(LastMatch::Entered);
}

TEST_F(VersusRoad, SaysWhyABattleHasNoResult) {
  with_others_ = true;
  server.Fail("/ws/room 1130", {.times = 0, .message = "This battle doesn't count."});
  Do("teams; tap forFirst; wait BattleRoom 60; auto; wait SimpleAlertDialog/panel/doneButton 300");
  EXPECT_EQ(Said("SimpleAlertDialog/panel/messageLabel"), "This battle doesn't count.");
  Do("tap SimpleAlertDialog/panel/doneButton; wait MainRoom");
}

class FestivalRoad : public VersusRoad {
 protected:
  void SetUp() override {
    server.Do([this] { server.Common().Of<devserver::Settings>().values.Set("season_id", 16).Set("festival", "on"); });
    VersusRoad::SetUp();
    Do("tap HolidayPopup/panel/closeButton; gone HolidayPopup");
  }
};

TEST_F(FestivalRoad, BringsCoinsAndARoundOfThem) {
  Do("tap battle; wait BattleRoom 60; auto; wait RoundTitle 300; wait VersusPlayRoomEnd 300; wait ItemSlot 30");
  const Json told = server.Served("/korvandel/battle/report/fever").back().request.body;
  const Json& mine = told["coins"][Match::Current->Self().id];
  EXPECT_GT(mine["game_coin"].Int(), 0);
  EXPECT_EQ(mine["fever_coin"].Int(), 66) << "each of them";
  EXPECT_EQ(told["activity_id"], Json("lantern_night"));
}

TEST_F(VersusRoad, RunsThroughTheArena) {
  Set("arena_rival_leaves", false);
  const std::string sing =
      "wait MatchLoading 30; tap sing; wait BattleRoom 60; auto; wait VersusPlayRoomEnd 300; tap ok;";
  Do("arena; tap start;" + sing + sing + "wait MatchLoading 30; tap escape; wait ArenaResultDialog 30");
  const int before = UserInfoManager::Instance().diamond;
  server.Fail("/korvandel/battle/reward", {.drop = true});  // the reply is lost, the prize comes once
  Do("tap ArenaResultDialog/panel/doneButton; wait ErrorDialog 60; tap ErrorDialog/panel/doneButton; wait "
     "GetRewardDialog 30;"
     "tap GetRewardDialog/panel/doneButton; gone ArenaResultDialog");
  EXPECT_EQ(UserInfoManager::Instance().diamond, before + 90);

  // A run that was cut off has ended, and its prize waits.
  Do("tap ArenaDialog/body/start;" + sing + "wait MatchLoading 30");
  Match::Current->Leave(std::make_exception_ptr(TimeoutError()));
  Do("wait MainRoom 30; wait SimpleAlertDialog; tap SimpleAlertDialog/panel/doneButton; arena;"
     "wait ArenaResultDialog 30");
}

std::weak_ptr<devserver::Socket> arena_line;
const devserver::Messages kArenaOpened("/ws/arena", devserver::Messages::kOpened,
                                       [](devserver::Socket& line, const Json&) {
                                         arena_line = line.shared_from_this();
                                       });

TEST_F(VersusRoad, EndsARunWhenTheArenaSaysSo) {
  server.Fail("/ws/arena 2020", {.times = 0, .drop = true});  // the player waits for his rival
  Do("arena; tap start; sleep 2");
  const Json error = Json::Object{{"code", 5}, {"text", "The arena closes early today."}};
  server.Do([&] {
    arena_line.lock()->Send(Json::Object{{"type", static_cast<int>(WSMessageType::Arena_Error)},
                                         {"payload", Json::Object{{"event_detail", Json::Object{{"error", error}}}}}});
  });
  Do("wait SimpleAlertDialog/panel/doneButton 30");
  EXPECT_EQ(Said("SimpleAlertDialog/panel/messageLabel"), error["text"].String());
  Do("tap SimpleAlertDialog/panel/doneButton; tap versus");
}

TEST(Arena, AsksBothSingersBeforeARound) {
  using enum ArenaChoice;
  const ArenaRound stays{.countdown = 10'000, .rival_decides = 4000}, leaves{10'000, 4000, 0, 0, true};
  const std::tuple<ArenaRound, double, ArenaChoice, ArenaChoice> cases[] = {
      {stays, 3999, Sing, None},       {stays, 4000, Sing, Sing},     {stays, 10'999, None, None},
      {stays, 11'000, None, Escape},   {leaves, 4500, Sing, None},    {leaves, 5000, Sing, RivalGone},
      {leaves, 5000, None, RivalGone}, {leaves, 100, Escape, Escape},
  };
  for (const auto& [round, ms, pressed, expected] : cases) EXPECT_EQ(round.Decide(ms, pressed), expected) << ms;
}

}  // namespace
}  // namespace game
