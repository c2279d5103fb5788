#include "shell/screen_wipe.h"

#include <gtest/gtest.h>

#include "platform/run/steps.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

class ScreenWipe : public testing::Test {
 protected:
  void TearDown() override {
    ScreenWipeManager::DestroyImmediate();
    ClearWorld();
    SetTimeScale(1);
  }
  static void Pass(double seconds) {
    for (; seconds > 0; seconds -= 0.02) StepFrame(0.02);
  }
  static float Cover() {  // of the last lane to close
    const Object curtain = FindVisible("curtain3");
    return curtain ? Image(curtain).Amount() : 0;
  }
  ScreenWipeManager& wipe() { return ScreenWipeManager::Instance(); }
};

TEST_F(ScreenWipe, ClosesAndOpensWhateverTheTimeScale) {
  SetTimeScale(0);
  std::string told;
  wipe().FadeIn([&] {
    told += "closed ";
    wipe().FadeOut([&] { told += "open"; });  // begun within the end of another one
  });
  Pass(0.4);
  EXPECT_GT(Cover(), 0);
  EXPECT_LT(Cover(), 1);
  EXPECT_EQ(told, "");
  Pass(0.42);
  EXPECT_EQ(told, "closed ");
  Pass(0.9);
  EXPECT_EQ(told, "closed open");
  EXPECT_EQ(Cover(), 0);
}

TEST_F(ScreenWipe, ShowsThatALongWaitGoesOn) {
  wipe().FadeIn();
  Pass(3.5);
  EXPECT_EQ(Cover(), 1);
  EXPECT_FALSE(FindVisible("spinner"));
  Pass(0.5);
  EXPECT_TRUE(FindVisible("spinner"));
  wipe().ReadyToOut();
  EXPECT_EQ(Cover(), 1);
  EXPECT_FALSE(FindVisible("spinner"));
}

TEST_F(ScreenWipe, TellsSwipesAcross) {
  SetScreenSize({540, 960});  // half a unit a pixel
  auto* drag = Object::Make("drag").Add<DragItem>();
  std::string told;
  drag->ToRight = [&] { told += "left"; };
  drag->ToLeft = [&] { told += "right"; };
  const struct {
    Vec2 way;
    const char* action;
  } cases[] = {{{41, 0}, "left"}, {{-41, 40}, "right"}, {{40, 0}, ""}, {{60, -61}, ""}};
  for (const auto& [way, action] : cases) {
    told.clear();
    Feed({InputEvent::Kind::Down, 0, {200, 200}});
    Feed({InputEvent::Kind::Up, 0, Vec2{200, 200} + way});
    EXPECT_EQ(told, action) << way.x;
  }
}

}  // namespace
}  // namespace game
