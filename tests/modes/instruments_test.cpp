#include "modes/worldboss/fight.h"
#include "tests/battle/battle_stage.h"

namespace game {
namespace {
using namespace platform;

// So many notes on two lanes in turns. The third one is hot, the fifth one is to be guarded.
class Instruments : public BattleStage {
 protected:
  ~Instruments() override { AppState::App = AppLocation::TabMain; }
  void Begin(Instrument own, int notes) {
    AppState::App = AppLocation::VSWorldBoss;
    match->mode = PlayMode::WorldBoss;
    BeatmapModel chart{.Bpm = 120, .TotalTime = 1000 + 150 * notes};
    for (int i = 0; i < notes; ++i) chart.Actions.push_back({.ts = 1000 + 150 * i, .keyValue = i % 2, .hitType = 2});
    chart.Actions[2].actionFlag = NoteActionFlag::Fire;
    chart.Actions[4].actionFlag = NoteActionFlag::Shield;
    SetSong(std::move(chart));
    match->stage.Difficulty = 1;
    match->fighters = {{.id = "me"}, {.id = "you"}, {.side = PlayType::Boss}};
    match->detail = Json::Parse(R"({"world_boss": {"health_info": {"boss_hp": 800, "bf_hp": 100, "bf_max_hp": 100}}})");
    match->plan.classes = 100;
    SetPoints(*match, int(own));
    BattleStage::Begin();
  }
  using Deeds = std::vector<std::pair<int, int>>;  // types and causes
  Deeds Told() const {                             // to the server
    Deeds told;
    for (const Json& event : reported["process"]["action_events"].Items())
      told.emplace_back(event["type"].Int(), event["ori_type"].Int());
    return told;
  }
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
  tell(130, 400);
  EXPECT_EQ(SideScore(*match, PlayType::Bf), 100);
  EXPECT_EQ(SideScore(*match, PlayType::Boss), 50);
  tell(20, -9);
  EXPECT_EQ(SideScore(*match, PlayType::Bf), 20);
  EXPECT_EQ(SideScore(*match, PlayType::Boss), 0);
  Run(0.5);
  EXPECT_LT(match->fighters[2].actor->object.Alpha(), 1);
  EXPECT_EQ(match->fighters[1].actor->object.Alpha(), 1);
}

}  // namespace
}  // namespace game
