#include "platform/tree/object.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/tree/animator.h"
#include "platform/tree/scene.h"

using namespace platform;

namespace {

std::string trace;

struct Tracer : Component {
  std::string name;
  explicit Tracer(std::string tracer) : name(std::move(tracer)) {}
  void Say(const char* hook) const { trace += name + hook + " "; }
  void Created() override { Say(".created"); }
  void Shown() override { Say(".shown"); }
  void Hidden() override { Say(".hidden"); }
  Task<> Start() override {
    Say(".start");
    return {};
  }
  void Frame() override { Say(".frame"); }
  void Late() override { Say(".late"); }
  void Destroyed() override { Say(".destroyed"); }
};

std::string Taken() { return std::exchange(trace, ""); }

class Objects : public testing::Test {
 protected:
  void SetUp() override { ClearWorld(), trace.clear(); }
  void TearDown() override { ClearWorld(); }
};

TEST_F(Objects, HooksRunInTheirOrder) {
  const Object a = Object::Make("a");
  a.Add<Tracer>("a");
  EXPECT_EQ(Taken(), "a.created a.shown ");  // inside the call; the start is not
  StepFrame(0.016);
  EXPECT_EQ(Taken(), "a.start a.frame a.late ");
  a.SetActive(false);
  StepFrame(0.016);
  EXPECT_EQ(Taken(), "a.hidden ");
  a.SetActive(true);
  a.Get<Tracer>()->SetEnabled(false);
  a.Destroy();
  EXPECT_EQ(Taken(), "a.shown a.hidden a.destroyed ");

  const Object off = Object::Make("off");
  off.SetActive(false);
  off.Add<Tracer>("never");
  off.Destroy();
  StepFrame(0.016);
  EXPECT_EQ(Taken(), "");  // never active: no hook at all
}

TEST_F(Objects, DestroyedIsNoneAtOnceForAll) {
  const Object list = Object::Make("list");
  const Object row = Object::Make("row", list), inner = Object::Make("inner", row);
  inner.Add<Tracer>("x");
  const Ref<Tracer> component = inner.Get<Tracer>();
  Object::Make("next", list);
  list.Child(0).Destroy();
  EXPECT_FALSE(row);
  EXPECT_FALSE(inner);
  EXPECT_FALSE(component);
  EXPECT_EQ(list.Child(0).Name(), "next");  // "the first child" in the same frame
  row.SetActive(true), inner.SetPosition({1, 1}), Text(inner) = "nothing happens";
  EXPECT_EQ(row.ChildCount(), 0);
}

TEST_F(Objects, AConstructorMayEndItsComponentOrItsObject) {
  struct Unwanted : Component {
    Unwanted() { Destroy(); }
  };
  struct Last : Component {
    Last() { object.Destroy(); }
  };
  const Object object = Object::Make("o");
  EXPECT_EQ(object.Add<Unwanted>(), nullptr);
  StepFrame(0.016);
  EXPECT_EQ(object.Get<Component>(), nullptr);
  EXPECT_EQ(object.Add<Last>(), nullptr);
  EXPECT_FALSE(object);
  StepFrame(0.016);
}

struct SelfEnding : Component {
  void Frame() override {
    object.Destroy();
    value = 1;
  }  // its memory stays for the rest of the call
  int value = 0;
};

TEST_F(Objects, OneMayEndItselfOrFailWithoutHarmToOthers) {
  int errors = 0;
  SetErrorSink([&](std::exception_ptr) { ++errors; });
  struct Failing : Component {
    void Frame() override { throw std::runtime_error("no"); }
  };
  Object::Make("a").Add<SelfEnding>();
  Object::Make("b").Add<Failing>();
  Object::Make("c").Add<Tracer>("c");
  StepFrame(0.016);
  StepFrame(0.016);
  SetErrorSink(nullptr);
  EXPECT_EQ(errors, 2);
  EXPECT_EQ(Taken(), "c.created c.shown c.start c.frame c.late c.frame c.late ");
}

TEST_F(Objects, MovingKeepsTheLocalOrTheWorldPlace) {
  const Object left = Object::Make("left"), right = Object::Make("right"), child = Object::Make("child", left);
  left.SetPosition({10, 0}), left.SetScale(2), left.SetAngle(90);
  right.SetPosition({-5, 5});
  child.SetPosition({1, 0});
  child.SetParent(right, true);
  EXPECT_NEAR(child.WorldPosition().x, 10, 1e-4);
  EXPECT_NEAR(child.WorldPosition().y, 2, 1e-4);
  EXPECT_NEAR(child.Angle(), 90, 1e-3);
  const Vec2 local = child.Position();
  child.SetParent(left);
  EXPECT_EQ(child.Position(), local);
  left.SetParent(child);  // not below itself
  EXPECT_EQ(child.Parent(), left);
}

TEST_F(Objects, AFrameHasAFixedOrder) {
  const Object object = Object::Make("o");
  object.Add<Tracer>("o");
  const Animator animator(object);
  animator.SetController(AnimatorController::Parse("A", "Idle loop\n event 0.02:x"));
  StepFrame(0.015);
  Taken();
  const auto wait = []() -> Task<> {
    co_await NextFrame();
    trace += "wait ";
    co_await EndOfFrame();
    trace += "end ";
  };
  wait();
  animator.OnEvent("x", [] { trace += "animator "; });
  Sequence().Call([] { trace += "tween "; });
  Post([] { trace += "posted "; });
  SetPresent([] { trace += "drawn "; });
  const Scope touched = FingerDown.Subscribe([&](const Finger&) { trace += "touch ", wait(); });
  const InputEvent events[] = {{.kind = InputEvent::Kind::Down}, {.kind = InputEvent::Kind::Up}};
  StepFrame(0.015, events);
  SetPresent(nullptr);
  EXPECT_EQ(Taken(), "touch posted o.frame wait tween animator o.late drawn end ");  // its own wait is not over yet,
  StepFrame(0.015);
  EXPECT_THAT(Taken(), testing::HasSubstr("wait"));  // but in the next frame
}

TEST_F(Objects, OnlyUnscaledTimePassesWhileTheApplicationIsPaused) {
  Object::Make("o").Add<Tracer>("o");
  int ticks = 0;
  const Scope timer = Every(1, [&] { ++ticks; });
  const double scaled = RunningTime(), unscaled = UnscaledRunningTime();
  Taken();
  PauseApp(true);
  StepFrame(60);
  EXPECT_EQ(Taken(), "");
  PauseApp(false);
  for (int i = 0; i < 10; ++i) StepFrame(0.01);
  EXPECT_NEAR(RunningTime() - scaled, 0.1, 1e-6);
  EXPECT_NEAR(UnscaledRunningTime() - unscaled, 60.1, 1e-6);
  EXPECT_EQ(ticks, 1);  // not sixty in a row
}

TEST_F(Objects, MirroredOnesKeepTheirWorldPlaceToo) {
  const Object mirrored = Object::Make("m"), child = Object::Make("child", mirrored), other = Object::Make("other");
  mirrored.SetScale({-1, 1}), mirrored.SetAngle(10);
  other.SetScale({-2, 2});
  child.SetAngle(30), child.SetPosition({3, 4});
  const Transform before = child.ToWorld();
  EXPECT_EQ(child.WorldScale(), (Vec2{-1, 1}));
  for (const Object& parent : {other, Object()}) {
    child.SetParent(parent, true);
    const Transform now = child.ToWorld();
    for (const auto [a, b] : {std::pair(now.a, before.a),
                              {now.b, before.b},
                              {now.c, before.c},
                              {now.d, before.d},
                              {now.tx, before.tx},
                              {now.ty, before.ty}})
      EXPECT_NEAR(a, b, 1e-4);
  }
}

TEST_F(Objects, DelayedCallsEndWithTheirComponent) {
  struct Caller : Component {};
  const Object object = Object::Make("o");
  auto* caller = object.Add<Caller>();
  caller->Invoke("a", 0.03, [] { trace += "a"; });
  caller->Invoke("b", 0.03, [] { trace += "b"; });
  caller->Invoke("c", 0.1, [] { trace += "c"; });
  caller->CancelInvoke("b");
  object.SetActive(false);  // stops only the frame hooks
  for (int i = 0; i < 3; ++i) StepFrame(0.016);
  object.Destroy();
  for (int i = 0; i < 9; ++i) StepFrame(0.016);
  EXPECT_EQ(trace, "a");
}

// What it destroys while it ends is gone once, and what it makes then does not stay.
struct Tidy : Component {
  void Hidden() override { Destroy(), object.Destroy(); }
  void Destroyed() override {
    object.DestroyChildren();
    Object::Make("late", object).Add<Tracer>("late");
    object.Add<Tracer>("more");
  }
};

TEST_F(Objects, MayTidyUpWhileTheyEnd) {
  const Object parent = Object::Make("parent"), child = Object::Make("child", parent);
  parent.Add<Tidy>();
  child.Add<Tracer>("child");
  parent.Destroy();
  EXPECT_FALSE(parent || child);
  EXPECT_EQ(Taken(), "child.created child.shown child.hidden child.destroyed ");  // "late" and "more" were never active
  const Object alone = Object::Make("alone");
  alone.Add<Tidy>()->SetEnabled(false);
  EXPECT_FALSE(alone);
  StepFrame(0.016);
}

}  // namespace
