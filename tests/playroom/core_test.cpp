#include <gtest/gtest.h>

#include <algorithm>

#include "playroom/core/solo_play.h"

namespace game {
namespace {
using Roles = BeatmapAmbientModel::RoleAnimationType;

BeatmapModel Chart(std::vector<BeatmapActionModel> notes) {
  BeatmapModel chart;
  chart.Bpm = 120;
  chart.Actions = std::move(notes);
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
    if (hp <= 0) states->Enter(PlayState::Paused);
  }
  void SetTimeScale(float scale) override { log += scale > 0 ? "run " : "freeze "; }
  void SetPlaying(bool playing) override { log += playing ? "music " : "silence "; }
  void ShowPause(bool show) override { log += show ? "button " : ""; }
  void CountIn(std::function<void()> start) override { countdown = start; }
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
  play.states.Enter(PlayState::Paused);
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

TEST(SoloPlay, JudgesWhatPassedWhileNoFramesRan) {
  std::vector<BeatmapActionModel> notes(40);
  for (int i = 0; i < 40; ++i) notes[size_t(i)].ts = 1000 + 100 * i;
  struct : SoloRoom {
    int shown = 0;
    void NoteShown(Note&) override { ++shown; }
  } room;
  SoloPlay play(Chart(notes), {.hp = 100, .length = 60'000}, room);
  play.states.Enter(PlayState::Playing);
  play.Frame(0);
  const int before = room.shown;
  play.Frame(30'000);
  EXPECT_EQ(play.Summary(30'000).miss, 40);
  EXPECT_EQ(room.shown, before);
}

// The other side is played by somebody whose hits arrive when they do.
TEST(LanePlay, ShowsTheHitsOfARival) {
  const auto notes = Chart({{.ts = 1000, .hitType = 1},
                            {.ts = 1000, .hitType = 2},
                            {.ts = 1200, .hitType = 1},
                            {.ts = 1400, .at = 2, .keyValue = 1, .hitType = 1, .duration = 1000}});
  Timeline timeline(notes, PlayType::Bf);
  struct : Recorder {
    void Count(Note& note, double) override { EXPECT_FALSE(note.IsCPUCell()) << "the rival counts his own"; }
    void CountClicks(int) override {}
  } recorder;
  PlayView view;
  LanePlay lanes(timeline, recorder, view, 1, LanePlay::Rival::Somebody);
  const auto play = [&](int ts, InnerHitResult result, int lane = 0, int check = 0) {
    return lanes.Play({.lane = GameDetailKeyType(lane), .ts = ts, .at = ts, .check = check, .result = result});
  };
  for (double now = 0; now < 1300; now += 16) lanes.Frame(now);
  const Note* first = play(1000, InnerHitResult::Great);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->result.innerHitResult, InnerHitResult::Great);
  EXPECT_FALSE(play(1000, InnerHitResult::Great, 3)) << "there is none";

  lanes.Frame(1501);
  EXPECT_TRUE(timeline.notes[2].result.IsMiss()) << "nothing came for 300 ms";
  const Note* hold = play(1400, InnerHitResult::Perfect, 1);
  lanes.Frame(1824);
  EXPECT_TRUE(hold->result.IsNone()) << "its first check point was due at 1525";
  lanes.Frame(1826);
  EXPECT_TRUE(hold->result.IsMiss());
  play(1400, InnerHitResult::Perfect, 1, 3);
  EXPECT_TRUE(hold->result.IsNone()) << "held after all";
}

TEST(Timeline, TakesNotesInMidPlay) {
  SoloRoom room;
  SoloPlay play(Chart({{.ts = 1000}, {.ts = 3000}}), {.hp = 1, .length = 9000}, room);
  play.states.Enter(PlayState::Playing);
  play.Frame(100);
  const Note& added = play.timeline.Add({.ts = 2000, .keyValue = 2});
  play.Frame(116);
  EXPECT_EQ(std::ranges::count(play.Visible(), &added), 1);
  play.Frame(2000);
  play.Lanes({false, false, true, false}, 2000);
  EXPECT_EQ(added.result.innerHitResult, InnerHitResult::Perfect);
  EXPECT_EQ(play.score.Score(), 0);
}

TEST(Tally, FollowsTheHits) {
  using enum InnerHitResult;
  const Timeline timeline(Chart({{.ts = 1, .hitType = 1}, {.ts = 2, .hitType = 2}, {.ts = 3}}), PlayType::Bf);
  EXPECT_EQ(timeline.Steps(PlayType::Bf, true), 2) << "the notes of all are the player's";
  EXPECT_EQ(timeline.Steps(PlayType::Boss, false), 1);

  Tally tally;
  const auto hit = [&](InnerHitResult result) {
    Hit made{.result = result};
    tally.Judge(made, 1000, 4);
    tally.Take(made);
    return made.score;
  };
  EXPECT_EQ(hit(Miss), 0) << "never below";
  EXPECT_EQ(hit(Great), 187.5f);
  EXPECT_EQ(hit(Good), 312.5f);
  EXPECT_EQ(tally.combo, 2);
  EXPECT_EQ(hit(Miss), 62.5f);
  EXPECT_EQ(tally.combo, 0);
  EXPECT_EQ(tally.max_combo, 2);
  EXPECT_EQ(tally.results[size_t(Miss)], 2);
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
