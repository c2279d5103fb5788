#include <gtest/gtest.h>

#include "foundation/app_state.h"
#include "foundation/sounds.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "playroom/play_field.h"
#include "playroom/revive.h"
#include "songs/play.h"
#include "tests/platform/test_clip.h"

namespace game {
namespace {
using namespace platform;

double machine = 0;

// A short song at 120 beats a minute: it enters after a count of two seconds.
class Room : public testing::Test {
 protected:
  void SetUp() override {
    ClearWorld();
    SetMachineClock([] { return machine; });
    SetScreenSize({1080, 1920});
  }
  void TearDown() override {
    ClearWorld();
    Play::Latest = std::make_shared<Play>();
    SetMachineClock(nullptr);
    Revive::Offered = offered;
    PlayStage::Make = stage;
  }

  const std::function<bool()> offered = Revive::Offered;
  const std::function<std::unique_ptr<PlayStage>(const Play&)> stage = PlayStage::Make;

  void Open(int hp = 100) {
    StageModel stage;
    stage.MetaModel.Sid = "song-1";
    stage.MetaModel.Aid = "song";
    stage.MetaModel.Hp = hp;
    stage.MetaModel.PlayTypeValue = int(PlayType::Bf);
    BeatmapModel chart;
    chart.Bpm = 120;
    chart.TotalTime = 5000;
    chart.Actions = {{.ts = 1000, .keyValue = 0},
                     {.ts = 1000, .keyValue = 3},
                     {.ts = 1500, .keyValue = 1, .hitType = int(HitType::BOSS)},
                     {.ts = 2000, .at = 2, .keyValue = 2, .duration = 1000},
                     {.ts = 3200, .keyValue = 2}};
    chart.Ambients.resize(2);
    Play play(stage, "song-1");
    play.GiveHp("");
    play.assets->chart = chart;
    play.assets->music = Ramp(6 * 48000);
    Play::Begin(play);
    LoadScene("PlayRoom");
    StepFrame(0);
    Run(0.05);
  }

  static double Time() { return FindAny<PlayField>()->Time(); }
  static ResultSummary Result() {
    EXPECT_EQ(Play::Latest->results.size(), 1u);
    return Play::Latest->results.at(0);
  }
  static bool Left() { return AppQuitting() || ActiveScene() != "PlayRoom"; }
  static void Run(double seconds) {
    for (const double end = machine + seconds - 1e-6; machine < end && !Left();) {
      machine += 0.01;
      StepFrame(0.01);
    }
  }
  static void Do(const std::string& steps) {
    auto task = RunSteps(steps);
    for (int i = 0; i < 1000 && !task.Ended(); ++i) Run(0.01);
    ASSERT_TRUE(task.Ended()) << steps;
    std::move(task).operator co_await().await_resume();  // throws for one that can't be done
  }
};

TEST_F(Room, PlaysASongToItsEndAndTellsTheStage) {
  struct Watched : PlayStage {
    void RefreshWith(const Note& note) override { *log += note.IsCPUCell() ? 'r' : note.IsHold() ? 'h' : 't'; }
    void ChangeStage(const BeatmapAmbientModel&) override { *log += '*'; }
    void SetPlaying(bool playing) override { *log += playing ? '>' : '|'; }
    std::string* log;
  };
  static std::string log;
  PlayStage::Make = [](auto&) {
    auto stage = std::make_unique<Watched>();
    stage->log = &log;
    return stage;
  };
  Open();
  Do("auto");
  Run(20);
  ASSERT_TRUE(Left());
  const ResultSummary result = Result();
  EXPECT_EQ(result.sid, "song-1");
  EXPECT_EQ(result.aid, "song");
  EXPECT_EQ(result.perfect, 3 + 9);  // the hold has 8 check points
  EXPECT_TRUE(result.allCombo);
  EXPECT_EQ(result.clickCount, 4);
  EXPECT_EQ(result.progress, 110);
  EXPECT_EQ(log, ">**ttrhhhhhhhhht|");
}

TEST_F(Room, PausesAndGoesOnAfterFourBeats) {
  Open();
  const struct {
    const char* steps;
    double wait;
    double time, scale;  // expected then
  } cases[] = {
      {"sleep 0.1", 1, 0, 1},          // nothing begins by itself
      {"tap startButton", 1.9, 0, 1},  // the first start counts down, too
      {"sleep 0.1", 0.9, 980, 1},
      {"tap pause", 1, 1000, 0},
      {"tap startButton", 1.5, 1000, 0},
      {"tap pause", 5, 1000, 0},  // in the middle of the countdown
      {"tap startButton", 1.9, 1000, 0},
      {"sleep 0.1", 0.5, 1500, 1},
  };
  for (const auto& c : cases) {
    Do(c.steps);
    Run(c.wait);
    EXPECT_NEAR(Time(), c.time, 80) << c.steps;
    EXPECT_EQ(TimeScale(), c.scale) << c.steps;
    if (FindVisible("startButton")) EXPECT_TRUE(FindVisible("maskSprite")) << c.steps;  // or nobody can read the title
  }
  AppEvents::FocusLost();
  Run(0.1);
  EXPECT_TRUE(FindVisible("startButton"));
  Do("tap startButton; sleep 2.1");
  PauseApp(true);  // a phone call
  PauseApp(false);
  Run(0.5);
  EXPECT_NEAR(Time(), 1500, 80);
  EXPECT_TRUE(FindVisible("startButton"));
  LoadScene("PlayRoom");  // left in some other way: what comes next must not stand still
  Run(0.02);
  EXPECT_EQ(TimeScale(), 1);
}

TEST_F(Room, TakesFingersThatWereLiftedInAPauseForLifted) {
  Open();
  Do("tap startButton; sleep 3.95; finger 2 down; sleep 0.3; tap pause; finger 2 up; tap startButton; sleep 2");
  while (Time() < 3190) Run(0.01);
  Do("finger 2 down; finger 2 up");
  Run(10);
  EXPECT_EQ(Result().clickCount, 2);
  EXPECT_EQ(Result().perfect, 1 + 2 + 1) << "the head of the hold, what was held of it, the tap";
}

TEST_F(Room, PlaysWithoutItsStageWhenThatIsFaulty) {
  int errors = 0;
  SetErrorSink([&](auto) { ++errors; });
  PlayStage::Make = [](auto&) -> std::unique_ptr<PlayStage> {
    throw LayoutError("BF_selfmade.txt:12: unknown word 'colr'");
  };
  Open();
  Do("tap startButton; sleep 3.5; tap pause");
  SetErrorSink(nullptr);
  EXPECT_EQ(errors, 1);
  EXPECT_GT(Time(), 0);
}

TEST_F(Room, BeginsAnewOrLeaves) {
  Open();
  Do("tap startButton; sleep 4.2; tap pause");
  const std::string round = Play::Latest->id;
  Do("tap restart");
  Run(0.1);
  EXPECT_FALSE(Left());
  EXPECT_EQ(TimeScale(), 1);
  EXPECT_NE(Play::Latest->id, round);
  EXPECT_EQ(Time(), 0);
  EXPECT_TRUE(Play::Latest->results.empty());
  Do("auto; sleep 4.5; tap pause; tap quit");  // in the middle of the hold
  EXPECT_TRUE(Left());
  EXPECT_EQ(TimeScale(), 1);
  StepFrame(0);
  EXPECT_TRUE(Fingers().empty());
  for (const int finger : {1, 2}) Feed({.kind = InputEvent::Kind::Down, .finger = finger});
  EXPECT_EQ(Fingers().size(), 1u);  // menus take one at a time
  Feed({.kind = InputEvent::Kind::Up, .finger = 1});
}

TEST_F(Room, WithoutHpThePlayEndsOrIsRevived) {
  Open(1);
  Do("tap startButton");
  Run(10);
  ASSERT_TRUE(Left());
  EXPECT_EQ(Result().blood, 0);
  EXPECT_LT(Result().progress, 30);

  ClearWorld();
  Open(1);
  Do("tap startButton; sleep 2.5");
  machine += 10;  // the machine slept: the last heart and the song end in one frame
  StepFrame(10);
  Result();

  ClearWorld();
  Revive::Offered = [] { return true; };
  static bool rewarded;
  Revive::WatchAd = []() -> Task<bool> { co_return rewarded; };
  Open(1);
  Do("tap startButton");
  Run(5);
  ASSERT_FALSE(Left());
  EXPECT_TRUE(FindVisible("reviveNumber"));
  rewarded = false;
  Do("tap reviveADButton");
  EXPECT_TRUE(FindVisible("close"));
  rewarded = true;
  Do("tap reviveADButton");
  EXPECT_FALSE(FindVisible("reviveADButton"));
  EXPECT_EQ(Text(FindVisible("hpCountLabel")).Get(), "1/1");
  Do("tap startButton");
  Run(10);
  EXPECT_TRUE(Left());
  EXPECT_EQ(Result().progress, 110);

  ClearWorld();
  Open(1);
  Do("tap startButton");
  Run(8);
  EXPECT_FALSE(FindVisible("close"));
  Run(2);  // five seconds after the death
  Do("tap close");
  EXPECT_TRUE(Left());
  Result();
}

}  // namespace
}  // namespace game
