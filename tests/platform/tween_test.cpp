#include "platform/tree/tween.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"

using namespace platform;

namespace {

class Tweens : public testing::Test {
 protected:
  void TearDown() override { ClearWorld(); }
  void Run(double seconds) {
    for (int i = 0; i < std::lround(seconds * 20); ++i) StepFrame(0.05);
  }
  Object object = (ClearWorld(), Object::Make("o"));
  std::string trace;
};

TEST_F(Tweens, LeadFromThePresentValueAndThenSayTheyAreDone) {
  object.SetPosition({10, 5});
  const Tween move = MoveXTo(object, 20, 0.2, Ease::Linear).OnEnd([this] { trace += "done"; });
  object.SetPosition({0, 7});  // it begins with the next frame
  Run(0.1);
  EXPECT_EQ(object.Position(), (Vec2{10, 7}));
  move.Pause();
  Run(0.1);
  EXPECT_EQ(object.Position().x, 10);
  EXPECT_FALSE(move.Playing());
  move.Play();
  Run(0.1);
  EXPECT_EQ(object.Position().x, 20);
  EXPECT_EQ(trace, "done");
  EXPECT_FALSE(move.Playing());
}

TEST_F(Tweens, StepsFollowOrAccompanyEachOtherAndRepeatFromTheFirstValues) {
  const Tween steps = MoveXTo(object, 100, 0.1, Ease::Linear)
                          .With(RotateTo(object, 720, 0.2, Ease::Linear))
                          .Next(MoveXTo(object, 50, 0.1, Ease::Linear).OnEnd([this] { trace += "b"; }))
                          .Hold(0.1)
                          .Call([this] { trace += "c "; })
                          .Repeat();
  Run(0.1);
  EXPECT_EQ(object.Position().x, 100);
  EXPECT_EQ(object.Angle(), 360);
  Run(0.25);
  EXPECT_EQ(object.Position().x, 50);
  EXPECT_EQ(trace, "b");
  Run(0.1);
  EXPECT_EQ(trace, "bc ");
  EXPECT_EQ(object.Position().x, 50);  // 0.05 s into the second round, from 0
  Run(0.4);
  EXPECT_EQ(trace, "bc bc ");
  KillTweens(object);
  EXPECT_FALSE(steps.Playing());
}

TEST_F(Tweens, EndSilentlyWithTheirTargetOrALinkedObject) {
  const Object linked = Object::Make("linked"), gone = Object::Make("gone");
  const auto say = [this] { trace += "never"; };
  MoveTo(gone, {1, 1}, 0.1).OnEnd(say);
  MoveTo(object, {1, 1}, 0.1).Link(linked).OnEnd(say);
  Sequence().Next(FadeTo(gone, 0, 0.1)).Call(say);
  const auto wait = [](Tween tween, std::string* to) -> Task<> {
    co_await tween;
    *to += "woken";
  };
  wait(FadeTo(object, 0, 9), &trace);
  gone.Destroy(), linked.Destroy();
  Run(0.2);
  EXPECT_EQ(object.Position(), Vec2());
  EXPECT_EQ(trace, "");
  KillTweens(object);
  EXPECT_EQ(trace, "woken");
}

TEST_F(Tweens, StandStillWithTheTimeScaleUnlessAskedNotTo) {
  SetTimeScale(0);
  MoveXTo(object, 10, 0.1);
  MoveYTo(object, 10, 0.1).Unscaled();
  Run(0.2);
  EXPECT_EQ(object.Position(), (Vec2{0, 10}));
}

TEST_F(Tweens, AnAbsentTargetOnlyTakesItsTime) {
  MoveTo(Object(), {1, 1}, 0.1).Next(MoveXTo(object, 10, 0.1)).Call([this] { trace += "done"; });
  Run(0.1);
  EXPECT_EQ(object.Position().x, 0);
  Run(0.1);
  EXPECT_EQ(object.Position().x, 10);
  EXPECT_EQ(trace, "done");
  MoveTo(Object(), {1, 1}, 0.1).OnEnd([this] { trace += "never"; });
  Run(0.2);
  EXPECT_EQ(trace, "done");
}

TEST_F(Tweens, AnActionMayEndEverything) {
  Sequence()
      .Next(FadeTo(object, 0, 0.05))
      .Call([this] { KillAllTweens(), object.Destroy(); })
      .Next(FadeTo(object, 1, 1));
  Run(0.2);
  EXPECT_FALSE(object);
}

}  // namespace
