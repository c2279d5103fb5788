#include "songs/audio_player.h"

#include <gtest/gtest.h>

#include "tests/platform/test_clip.h"

using namespace game;

namespace {

double machine = 0;

class MusicClock : public testing::Test {
 protected:
  void SetUp() override {
    SetMachineClock([] { return machine; });
  }
  void TearDown() override { SetMachineClock(nullptr); }
};

TEST_F(MusicClock, TellsThePlayTimeThroughPausesAndResumes) {
  AudioPlayer player(Ramp(4 * 48000), 10000);
  const struct {
    const char* what;
    double wait;
    std::function<void()> then;
    int64_t time;
  } steps[] = {
      {"not begun", 3, [&] { player.Play(); }, 0},
      {"a pause within the first second", 0.4, [&] { player.Pause(); }, 0},
      {"stands still", 7, [&] { player.Play(); }, 0},
      {"the music begins", 0.6, [] {}, 0},
      {"runs", 0.5, [&] { player.Play(); }, 500},
      {"pauses", 0.5, [&] { player.Pause(); }, 1000},
      {"stands still", 5, [&] { player.Play(); }, 1000},
      {"goes on", 0.25, [&] { player.Pause(); }, 1250},
      {"joins later", 1, [&] { player.Join(3350); }, 3350},
      {"runs on past its end", 2, [] {}, 5350},
      {"rewinds", 1, [&] { player.Stop(); }, 0},
      {"for good", 1, [&] { player.Play(); }, 0},
      {"for good", 2, [] {}, 0},
  };
  for (const auto& step : steps) {
    machine += step.wait;
    step.then();
    EXPECT_EQ(player.PlayingTimestamp(), step.time) << step.what;
    EXPECT_FLOAT_EQ(player.Progress(), step.time / 10000.0f) << step.what;
  }
}

TEST(PlayFinishDuration, IsTheFirstLengthThatIsKnown) {
  const AudioClip music = Ramp(24000);
  EXPECT_EQ(PlayFinishDuration(3000, 2000, music), 3000);
  EXPECT_EQ(PlayFinishDuration(0, 2000, music), 2000);
  EXPECT_EQ(PlayFinishDuration(0, 0, music), 500);
  EXPECT_EQ(PlayFinishDuration(0, 0, {}), 60);
}

}  // namespace
