#include "platform/tree/animator.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"

using namespace platform;

namespace {

class Animators : public testing::Test {
 protected:
  Animators() {
    ClearWorld();
    object = Object::Make("o");
    body = Object::Make("body", object);
    body.SetPosition({100, 0});
    animator = Animator(object);
    animator.SetController(AnimatorController::Parse("Sample", R"(
Idle loop
  body x linear 0:0 0.4:40
hit then Idle
  body y 0:0 0.2:10   // up
  event 0.1:Half 0.2:End
Up 1 when Value=2
Left when ShowEffect
  missing x 0:0 0.5:9
PlayWithBpm = yes
)"));
  }
  ~Animators() override { ClearWorld(); }
  void Run(int frames) {
    for (int i = 0; i < frames; ++i) StepFrame(0.1);
  }
  Object object, body;
  Animator animator;
  std::string trace;
};

TEST_F(Animators, StatesMoveTheChildrenFromWhereTheyArePlaced) {
  Run(2);
  EXPECT_FLOAT_EQ(body.Position().x, 120);
  body.SetPosition({500, 0});  // the game places it anew
  Run(1);
  EXPECT_FLOAT_EQ(body.Position().x, 530);
  Run(2);
  EXPECT_GT(animator.Time(), 1);
  EXPECT_TRUE(animator.Loops());

  for (const char* event : {"Half", "End"}) animator.OnEvent(event, [this, event] { trace += event; });
  animator.Trigger("hit");
  EXPECT_EQ(animator.State(), "hit");  // in the same call
  EXPECT_EQ(animator.Time(), 0);
  EXPECT_EQ(body.Position(), (Vec2{500, 0}));  // what the old state moved is back
  Run(1);
  EXPECT_EQ(trace, "Half");
  EXPECT_FLOAT_EQ(body.Position().y, 5);
  Run(1);
  EXPECT_EQ(trace, "HalfEnd");
  EXPECT_EQ(animator.State(), "Idle");
}

TEST_F(Animators, WhatIsSwitchedStaysSoUntilItsNextTime) {
  animator.SetController(AnimatorController::Parse("Lamp", "On\n  body active 0:yes 0.35:no 0.55:yes"));
  for (int frame = 0; frame < 7; ++frame, Run(1)) trace += body.Active() ? '1' : '0';
  EXPECT_EQ(trace, "1111001");
}

TEST_F(Animators, ParametersLeadToStates) {
  EXPECT_TRUE(animator.GetBool("PlayWithBpm"));
  EXPECT_TRUE(animator.Has("ShowEffect") && animator.Has("hit") && animator.Has("Value"));
  EXPECT_FALSE(animator.Has("Left") || animator.Has("HIT"));
  animator.SetInt("Value", 2);
  EXPECT_EQ(animator.State(), "Up");
  animator.Trigger("ShowEffect");
  EXPECT_EQ(animator.State(), "Left");
  animator.Trigger("unknown");  // a short sign
  EXPECT_EQ(animator.State(), "unknown");
  Run(2);
  EXPECT_GT(object.Scale().x, 1);
  Run(3);
  EXPECT_EQ(object.Scale().x, 1);
  EXPECT_GE(animator.Time(), 1);
}

TEST_F(Animators, OneThatIsOffKeepsItsPictureAndIgnoresTriggers) {
  animator.Trigger("hit");
  Run(2);
  const Vec2 picture = body.Position();
  animator.SetEnabled(false);
  animator.Trigger("ShowEffect");
  Run(2);
  EXPECT_EQ(body.Position(), picture);
  object.SetActive(false);
  animator.SetEnabled(true);
  object.SetActive(true);
  EXPECT_EQ(animator.State(), "Idle");
  animator.Trigger("hit");  // right after counts
  EXPECT_EQ(animator.State(), "hit");
  animator.SetController(nullptr);
  animator.Trigger("hit");
  EXPECT_EQ(animator.State(), "");
}

TEST_F(Animators, ATableSharesStatesAndKeepsItsOwn) {
  animator.SetController(AnimatorController::Parse("Sample", "Idle loop\n body x 0:7\nuse Dance"));
  EXPECT_TRUE(animator.Loops());
  EXPECT_EQ(body.Position().x, 107);
  EXPECT_LT(body.Position().y, 0) << "what the shared state moves besides";
  animator.Trigger("leftFail");
  EXPECT_EQ(animator.State(), "leftFail");
  EXPECT_FALSE(animator.Loops());
}

TEST_F(Animators, ATableWithAFaultNamesItsLine) {
  const std::pair<const char*, const char*> faults[] = {
      {" a x 0:0", "A.txt:1: a track without a state"},
      {"Idle\n a colr 0:0", "A.txt:2: unknown property 'colr'"},
      {"Idle\n a x 0.5:0 0.2:1", "A.txt:2: times must rise"},
      {"Idle\n a x 5", "A.txt:2: '5' is not TIME:VALUE"},
      {"Idle lop", "A.txt:1: 'lop' is not a number"},
      {"use Nothing", "A.txt:1: no animator 'Nothing'"},
      {"Idle then Out", "A.txt: Idle leads to no state 'Out'"},
  };
  for (const auto& [text, message] : faults) try {
      AnimatorController::Parse("A", text);
      ADD_FAILURE() << text;
    } catch (const LayoutError& error) {
      EXPECT_STREQ(error.what(), message);
    }
}

}  // namespace
