#pragma once
// A battle on its stage, by a clock that only the test moves on:
//
//   match->fighters = {{.id = "me"}, {.id = "you", .side = PlayType::Boss}};
//   SetSong({.Actions = {{.ts = 1000, .hitType = 2}}, .TotalTime = 5000});
//   Begin();
//   Do("auto");
//   RunTo(3);  // s of the song

#include <gtest/gtest.h>

#include <thread>

#include "battle/battle_room.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "tests/platform/test_clip.h"

namespace game {

class BattleStage : public testing::Test {
 protected:
  BattleStage() {
    platform::SetMachineClock([] { return machine; });
    platform::SetScreenSize({1080, 1920});
    Prepare();
  }
  ~BattleStage() override {
    platform::ClearWorld();
    Match::Current = nullptr;
    platform::SetMachineClock(nullptr);
  }

  void Prepare() {  // another match
    platform::ClearWorld();
    over = false;
    match = std::make_shared<Match>();
    match->clock = [] { return int64_t(machine * 1000); };
    match->assets = std::make_shared<PlayAssets>();
    match->stage.Difficulty = 3;
    match->keep = [this](platform::Json play) { kept = play; };
    match->report = [this](platform::Json play) {
      reported = play;
      return Answer(answer);
    };
    match->next = [this] { over = true; };
  }
  void SetSong(BeatmapModel chart) const {
    match->assets->music = Ramp(48 * int(chart.TotalTime + 1000));
    match->assets->chart = std::move(chart);
  }
  void Begin() {
    Match::Current = match;
    platform::LoadScene("BattleRoom");
    for (int i = 0; !match->start && i < 60'000; ++i) {  // no time passes while workers open bundles
      platform::StepFrame(0);
      if (!match->start) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(match->start);
    Run(0.1);
  }

  void Run(double seconds) {
    for (const double end = machine + seconds - 1e-6; machine < end && !over;) {
      machine += frame;
      platform::StepFrame(frame);
    }
  }
  void RunTo(double song) { Run(double(*match->start + match->plan.Music()) / 1000 + song - machine); }
  void Do(const std::string& steps) {
    auto task = platform::RunSteps(steps);
    for (int i = 0; i < 3000 && !task.Ended(); ++i) Run(frame);
    ASSERT_TRUE(task.Ended()) << steps;
    std::move(task).operator co_await().await_resume();  // throws for one that can't be done
  }

  static inline double machine = 0;
  double frame = 0.01;
  std::shared_ptr<Match> match;
  platform::Json kept, reported, answer = platform::Json::Object{};
  bool over = false;  // the result page would come now

 private:
  static platform::Task<platform::Json> Answer(platform::Json result) { co_return result; }
};

}  // namespace game
