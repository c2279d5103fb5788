#include "platform/ui/scroll.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"

using namespace platform;

namespace {

class Scrolls : public testing::Test {
 protected:
  Scrolls() {
    ClearWorld();
    SetScreenSize({1080, 1920});
    canvas = Object::Make("canvas");
    canvas.MakeCanvas(0);
  }
  ~Scrolls() override { ClearWorld(); }

  void Touch(InputEvent::Kind kind, Vec2 point) {
    Feed({kind, 1, point, "", 0});
    StepFrame(0.016);
  }
  void Drag(float from, float to, int frames = 8) {
    Touch(InputEvent::Kind::Down, {540, from});
    for (int i = 1; i <= frames; ++i)
      Touch(InputEvent::Kind::Move, {540, from + (to - from) * static_cast<float>(i) / static_cast<float>(frames)});
    Touch(InputEvent::Kind::Up, {540, to});
  }
  Object canvas;
};

TEST_F(Scrolls, FingersMoveTheContentAndTakeItsButtonsAlong) {
  const Scroll scroll(Layout::Parse("S", R"(scroll S size=1000x1000
  column rows left=0 right=0 fit
    button first height=800 width=1000
    button second height=800 width=1000
    button third height=800 width=1000
)")
                          .Make(canvas));
  int clicks = 0;
  for (Object row : scroll.Content().Children()) Button(row).OnClick([&] { ++clicks; });
  StepFrame(0.016);
  EXPECT_EQ(scroll.Position(), 1);
  EXPECT_EQ(scroll.part()->Room(), 1400);

  Drag(900, 905);
  EXPECT_EQ(clicks, 1);  // a tap
  Drag(900, 1200);
  EXPECT_EQ(clicks, 1);
  const float at_release = scroll.part()->Offset();
  EXPECT_GT(at_release, 200);
  for (int i = 0; i < 300; ++i) StepFrame(0.016);
  EXPECT_GT(scroll.part()->Offset(), at_release + 20);  // it glides on
  EXPECT_EQ(scroll.part()->speed, 0);

  int pulls = 0;
  scroll.OnPull([&] { ++pulls; });
  scroll.SetPosition(0);
  EXPECT_EQ(scroll.part()->Offset(), 1400);
  EXPECT_EQ(scroll.Content().Position().y, 1400);
  Touch(InputEvent::Kind::Down, {540, 700});
  for (float y = 700; y < 1300; y += 50) Touch(InputEvent::Kind::Move, {540, y});
  EXPECT_GT(scroll.part()->Offset(), 1500);  // pulled past its edge
  EXPECT_EQ(pulls, 0);
  Touch(InputEvent::Kind::Up, {540, 1300});
  EXPECT_EQ(pulls, 1);
  for (int i = 0; i < 100; ++i) StepFrame(0.016);
  EXPECT_EQ(scroll.part()->Offset(), 1400);
}

TEST_F(Scrolls, TheWheelMovesTheInnermostViewThatCanGoThatWay) {
  const Scroll page(Layout::Parse("S", R"(scroll S size=1000x1000
  column rows left=0 right=0 fit
    scroll inner height=800 width=1000
      column rows left=0 right=0 fit
        button tall height=850 width=1000
    scroll aside height=800 width=1000 horizontal
)")
                        .Make(canvas));
  const Scroll inner(page.Content().Find("inner"));
  StepFrame(0.016);
  TurnWheel({540, 1200}, {0, 1});
  EXPECT_EQ(inner.part()->Offset(), 50);
  EXPECT_EQ(page.part()->Offset(), 0);
  TurnWheel({540, 1200}, {0, 1});
  EXPECT_GT(page.part()->Offset(), 0);
  TurnWheel({540, 500}, {0, -9});  // over the one that only goes aside
  EXPECT_EQ(page.part()->Offset(), 0);
}

}  // namespace
