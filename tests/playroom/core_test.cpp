#include <gtest/gtest.h>

#include "playroom/core/solo_play.h"

namespace game {
namespace {
using Roles = BeatmapAmbientModel::RoleAnimationType;

BeatmapModel Chart(std::vector<BeatmapActionModel> notes) {
  BeatmapModel chart;
  chart.Bpm = 120;
  chart.Actions = std::move(notes);
  chart.PrepareNotes();
  return chart;
}

TEST(Timeline, GivesNotesTheCharactersOfTheirTime) {
  BeatmapModel chart = Chart({{.ts = 9000}, {.ts = 1000}, {.ts = 1000, .keyValue = 1}, {.ts = 9000, .at = 2}});
  chart.Ambients = {{.ts = -5, .roleAnimationType = int(Roles::Left)},
                    {.ts = 0, .OtherTypes = std::vector{1, 0}},
                    {.ts = 8000, .roleAnimationType = int(Roles::Right)}};
  const Timeline timeline(chart, PlayType::Normal);
  EXPECT_EQ(timeline.notes[0].id, 1);
  EXPECT_TRUE(timeline.notes[0].DualPressure);
  EXPECT_FALSE(timeline.notes[2].DualPressure) << "a tap and a hold";
  EXPECT_EQ(timeline.notes[0].RoleAnimationType, Roles::Left);
  EXPECT_EQ(timeline.notes[2].RoleAnimationType, Roles::Right);
  ASSERT_TRUE(timeline.notes[2].OtherTypes);
  EXPECT_EQ(timeline.notes[2].OtherTypes->size(), 2u);
  EXPECT_EQ(timeline.ambient.size(), 2u) << "without the event before the song";
}

// A room that pauses when the HP are gone, and starts again as soon as it is told to.
struct Room : SoloRoom {
  PlayStates* states = nullptr;
  std::string log;
  std::function<void()> countdown;

  void BloodChanged(int hp, int) override {
    if (hp <= 0) states->Enter(PlayState::Pause);
  }
  void SetTimeScale(float scale) override { log += scale > 0 ? "run " : "freeze "; }
  void SetStage(bool pause) override { log += pause ? "silence " : "music "; }
  void ShowPauseNode() override { log += "button "; }
  void ShowCountDownStartNode(std::function<void()> finish) override { countdown = finish; }
  void KeyEffect(GameDetailKeyType lane) override { log += "key" + std::to_string(int(lane)) + " "; }
};

TEST(SoloPlay, DeathPausesInTheMiddleOfAFrame) {
  Room room;
  SoloPlay play(Chart({{.ts = 1000}, {.ts = 1000}, {.ts = 5000}, {.ts = 6000, .at = 2, .duration = 500}}),
                {.hp = 1, .length = 9000}, room);
  room.states = &play.states;
  play.states.Play();
  EXPECT_EQ(room.log, "") << "nothing runs before the countdown has";
  room.countdown();
  EXPECT_EQ(room.log, "run music ");

  room.log.clear();
  play.Frame(500);
  play.Frame(1152);
  EXPECT_EQ(room.log, "freeze silence button ");
  play.states.Enter(PlayState::Pause);
  EXPECT_EQ(room.log, "freeze silence button ") << "a second pause changes nothing";
  EXPECT_EQ(play.Summary(1152).miss, 1) << "the other miss of that frame came after the death";

  play.score.Increase(1);
  play.states.Play();
  play.Frame(1744);  // the notes leave their lanes, and the miss that was not counted is now; the HP are refilled
  EXPECT_EQ(play.Summary(1744).miss, 2);
  EXPECT_EQ(play.Summary(9450).progress, 105) << "a whole percent loses nothing to rounding";
  EXPECT_EQ(play.score.Blood(), 1);
  EXPECT_EQ(play.states.Current(), PlayState::Playing);

  room.log.clear();
  play.Frame(4900);
  play.Lanes({true, false, false, false}, 4990);
  play.Frame(5000);
  play.Lanes({false, true, false, false}, 5100);
  EXPECT_EQ(room.log, "key0 key1 ");
}

TEST(ScoreBoard, CountsARoleChallenge) {
  NoteModes& modes = CurrentNoteModes();
  const NoteModes before = modes;
  modes.ChallengeFireNotes = [] { return true; };
  Timeline timeline(Chart({{.ts = 1, .actionFlag = NoteActionFlag::Fire},
                           {.ts = 2, .actionFlag = NoteActionFlag::Shield},
                           {.ts = 3},
                           {.ts = 4},
                           {.ts = 5}}),
                    PlayType::Normal);
  ScoreView view;
  ScoreBoard board(timeline, 10, ChallengeRules{.difficulty = 2, .miss_reduce_hp = 3}, view);
  const auto judge = [&](int note, InnerHitResult result) {
    timeline.notes[note].head = timeline.notes[note].result = {result};
    board.DealRecord(timeline.notes[note], 1);
  };
  judge(2, InnerHitResult::Great);  // 2000 points for four steps
  EXPECT_EQ(board.Score(), 375);
  judge(0, InnerHitResult::Good);  // a fire note is to be avoided
  EXPECT_EQ(board.Blood(), 7);
  EXPECT_EQ(board.Score(), 0);
  judge(1, InnerHitResult::Miss);
  EXPECT_EQ(board.Blood(), 4);
  timeline.notes[3].effectType = EffectNodeType::DPS;
  judge(3, InnerHitResult::Miss);
  EXPECT_EQ(board.Blood(), 4);
  judge(4, InnerHitResult::Perfect);
  EXPECT_EQ(board.Score(), 500);
  modes = before;
}

}  // namespace
}  // namespace game
