#include <gtest/gtest.h>

#include "battle/battle_room.h"
#include "foundation/hooks.h"
#include "modes/worldboss/fight.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "tests/platform/test_clip.h"

namespace game {
namespace {
using namespace platform;

double machine = 0;

// So many notes on two lanes in turns. The third one is hot, the fifth one is to be guarded.
class Instruments : public testing::Test {
 protected:
  void Begin(Instrument own, int notes) {
    ClearWorld();
    SetMachineClock([] { return machine; });
    SetScreenSize({1080, 1920});
    AppState::App = AppLocation::VSWorldBoss;
    const auto match = std::make_shared<Match>();
    match->mode = PlayMode::WorldBoss;
    match->clock = [] { return int64_t(machine * 1000); };
    match->assets = std::make_shared<PlayAssets>();
    match->assets->chart = {.Bpm = 120, .TotalTime = 1000 + 150 * notes};
    for (int i = 0; i < notes; ++i)
      match->assets->chart.Actions.push_back({.ts = 1000 + 150 * i, .keyValue = i % 2, .hitType = 2});
    match->assets->chart.Actions[2].actionFlag = NoteActionFlag::Fire;
    match->assets->chart.Actions[4].actionFlag = NoteActionFlag::Shield;
    match->assets->music = Ramp(size_t(48 * (2000 + 150 * notes)));
    match->stage.Difficulty = 1;
    match->fighters = {{.id = "me"}, {.id = "you"}, {.side = PlayType::Boss}};
    match->detail = Json::Parse(R"({"world_boss": {"health_info": {"boss_hp": 800, "bf_hp": 100, "bf_max_hp": 100}}})");
    match->plan.classes = 100;
    SetPoints(*match, int(own));
    match->report = [this](Json play) {
      reported = play;
      return Nothing();
    };
    match->next = [this] { over = true; };
    Match::Current = match;
    LoadScene("BattleRoom");
    StepFrame(0);
    Run(0.1);
  }
  void TearDown() override {
    ClearWorld();
    Match::Current = nullptr;
    AppState::App = AppLocation::TabMain;
    SetMachineClock(nullptr);
  }
  static Task<Json> Nothing() { co_return Json::Object{}; }
  void Run(double seconds) {
    for (const double end = machine + seconds - 1e-6; machine < end && !over;) {
      machine += 0.01;
      StepFrame(0.01);
    }
  }
  void Do(const std::string& steps) {
    const auto task = RunSteps(steps);
    for (int i = 0; i < 3000 && !task.Ended(); ++i) Run(0.01);
    ASSERT_TRUE(task.Ended()) << steps;
  }
  using Deeds = std::vector<std::pair<int, int>>;  // types and causes
  Deeds Told() const {                             // to the server
    Deeds told;
    for (const Json& event : reported["process"]["action_events"].Items())
      told.emplace_back(event["type"].Int(), event["ori_type"].Int());
    return told;
  }
  Json reported;
  bool over = false;
};

TEST_F(Instruments, LetAllLoseBreathWhoseNotesNobodyGuards) {
  Begin(Instrument::Bell, 16);
  Run(20);
  ASSERT_TRUE(over);
  EXPECT_EQ(Told(), Deeds({{2, 1}}));
  EXPECT_EQ(reported["miss"].Int(), 15) << "the hot one scores nothing";
  EXPECT_EQ(reported["battle"]["room"]["player_class"].Int(), 1);
}

TEST_F(Instruments, GuardAndLeaveHotNotesAlone) {
  Begin(Instrument::Bell, 16);
  Do("auto");
  Run(20);
  ASSERT_TRUE(over);
  EXPECT_EQ(Told(), Deeds({{0, 4}}));
  EXPECT_EQ(reported["score"].Int(), 1000);
}

// After fifty hits the next notes strike, until they are over.
TEST_F(Instruments, StrikeOnceTheyAreFull) {
  Begin(Instrument::Drum, 90);
  Do("auto");
  Run(30);
  ASSERT_TRUE(over);
  ASSERT_GE(Told().size(), 15u);
  EXPECT_LE(Told().size(), 20u);
  EXPECT_EQ(Told()[0], std::pair(4, 3));
  EXPECT_EQ(reported["score"].Int(), 1000) << "strikes are still notes";
}

TEST_F(Instruments, GiveBreathWhenTheyArePlayed) {
  Begin(Instrument::Flute, 120);
  Do("auto; sleep 20; tap InstrumentPanel/play");
  Run(10);
  ASSERT_TRUE(over);
  EXPECT_EQ(Told(), Deeds({{1, 2}}));
}

TEST_F(Instruments, HearFromTheServerHowMuchBreathIsLeft) {
  Begin(Instrument::Bell, 40);
  Run(4);
  const auto tell = [](int ours, int boss) {
    const GlobalMessage message{.type = 1, .bf_hp = ours, .boss_hp = boss, .player = "you"};
    FindAny<BattleRoom>()->battle.Tell([&](Mechanic& m) { m.Told(message); });
  };
  const Match& match = *Match::Current;
  tell(130, 400);
  EXPECT_EQ(SideScore(match, PlayType::Bf), 100);
  EXPECT_EQ(SideScore(match, PlayType::Boss), 50);
  tell(20, -9);
  EXPECT_EQ(SideScore(match, PlayType::Bf), 20);
  EXPECT_EQ(SideScore(match, PlayType::Boss), 0);
  Run(0.5);
  EXPECT_LT(match.fighters[2].actor->object.Alpha(), 1);
  EXPECT_EQ(match.fighters[1].actor->object.Alpha(), 1);
}

}  // namespace
}  // namespace game
