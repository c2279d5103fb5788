// The newcomer's first song, from the start of the game on, against the local server. Time passes in larger steps.

#include "playroom/play_field.h"
#include "songs/play.h"
#include "tests/shell/whole_game.h"

namespace game {
namespace {

double machine = 0;

class FirstSongOfANewcomer : public WholeGame {
 protected:
  void SetUp() override {
    SetMachineClock([] { return machine; });
    WholeGame::SetUp();
    Set("first_song", 1);
  }
  void TearDown() override {
    WholeGame::TearDown();
    SetMachineClock(nullptr);
  }
  static void Pass(double seconds) {
    for (const double end = machine + seconds; machine < end;) {
      machine += 0.016;
      StepFrame(0.016);
    }
  }
  static void Do(const std::string& steps) {
    const auto task = RunSteps(steps);
    ASSERT_TRUE(FramesUntil([&] {
      machine += 0.016;
      return task.Ended();
    })) << steps;
    Await(task);
  }
  static const Note& FirstOwnNote() {
    return *std::ranges::find_if(FindAny<PlayField>()->Song()->notes, [](const Note& n) { return !n.IsCPUCell(); });
  }
};

TEST_F(FirstSongOfANewcomer, WaitsUntilHeSingsAndLeadsHome) {
  Do("wait PlayRoom 60; tap startButton");
  Pass(60);
  const Note& note = FirstOwnNote();
  const double stands = FindAny<PlayField>()->Now();
  EXPECT_NEAR(stands, double(note.ts), 60) << "a minute later";
  EXPECT_TRUE(note.result.IsNone());
  EXPECT_TRUE(FindVisible("here"));
  Do("finger " + std::to_string(int(note.lane)) + " down");
  Pass(0.3);
  EXPECT_GT(FindAny<PlayField>()->Now(), stands);
  EXPECT_FALSE(FindVisible("here"));
  Do("finger " + std::to_string(int(note.lane)) + " up; auto; wait EndRoom 300");
  Do("tap GetRewardDialog/doneButton; tap RoleChallengeUnlockedDialog/closeButton; tap playNext; wait MainRoom");
  Kill();
  Run();
  EXPECT_TRUE(ReachesHome()) << "it comes once";
}

}  // namespace
}  // namespace game
