#include "platform/ui/controls.h"

#include <gtest/gtest.h>

#include "platform/draw/unicode.h"
#include "platform/tree/scene.h"
#include "platform/ui/drop_down.h"

using namespace platform;

namespace {

class Controls : public testing::Test {
 protected:
  Controls() {
    ClearWorld();
    SetScreenSize({1080, 1920});
    canvas = Object::Make("canvas");
    canvas.MakeCanvas(0);
  }
  ~Controls() override { ClearWorld(); }
  Object Make(const char* layout) { return Layout::Parse("S", layout).Make(canvas); }
  void Tap(Vec2 from, Vec2 to) {
    Feed({InputEvent::Kind::Down, 1, from, "", 0});
    Feed({InputEvent::Kind::Move, 1, to, "", 0});
    Feed({InputEvent::Kind::Up, 1, to, "", 0});
  }
  Object canvas;
  std::string trace;
};

TEST_F(Controls, KeysPressWhatAFingerCouldPress) {
  const Object page = Make(R"(
object S fill
  button small x=-300 size=100 color=accent
  button low y=-400 size=200 color=accent
  button high y=400 size=200 color=accent
  button plain size=300
  button leave x=300 size=100 back
)");
  for (const char* name : {"small", "low", "high", "plain", "leave"})
    Button(page.Find(name)).OnClick([=, this] { trace += name + std::string(" "); });
  const auto press = [](InputEvent::Kind key) { Feed({.kind = key}); };
  press(InputEvent::Kind::Enter);
  press(InputEvent::Kind::Back);
  Button(page.Find("high")).SetClickable(false);
  press(InputEvent::Kind::Enter);
  press(InputEvent::Kind::Key);
  for (const auto key : {InputEvent::Kind::ArrowDown, InputEvent::Kind::ArrowUp, InputEvent::Kind::ArrowRight}) {
    press(key);  // from low, which is meant next, over plain to leave
    press(InputEvent::Kind::Enter);
  }
  Make("box S fill");
  press(InputEvent::Kind::Enter);
  press(InputEvent::Kind::Back);
  EXPECT_EQ(trace, "high leave low low plain leave ");
}

TEST_F(Controls, ASecondTapIsMeantForWhatLayThere) {
  const Object page = Make(R"(
object S fill
  button below size=300
  button above size=300
  button beside x=200 size=100
)");
  const Button below(page.Find("below")), above(page.Find("above")), beside(page.Find("beside"));
  beside.OnClick([this] { trace += "beside "; });
  below.OnClick([this] { trace += "below "; });
  above.OnClick([=, this] { trace += "above ", above.SetActive(false); });
  const auto tap = [this](Vec2 point) { Tap(point, point); };
  tap({540, 960});
  tap({550, 960});
  tap({640, 960});  // another place
  tap({640, 960});
  above.SetActive(true);
  tap({540, 960});
  StepFrame(0.4);
  tap({540, 960});  // came during that frame
  StepFrame(0.016);
  tap({540, 960});
  tap({680, 960});
  tap({700, 960});
  EXPECT_EQ(trace, "above below below above below below beside ");
}

TEST_F(Controls, ASliderFollowsTheFingerWithinItsRange) {
  const Slider slider(Make("slider S size=1000x80 range=0,200"));
  slider.OnChange([this](float value) { trace += std::to_string(std::lround(value)) + " "; });
  Tap({540, 960}, {790, 960});
  Tap({40, 960}, {-500, 0});
  slider.SetQuietly(50);
  slider.SetValue(500);
  EXPECT_EQ(trace, "100 150 0 200 ");
  EXPECT_EQ(slider.Find("handle").ToScreen() * Vec2{}, (Vec2{1040, 960}));
}

TEST_F(Controls, OfAGroupExactlyOneToggleIsOn) {
  const Object row = Make("row S size=1080x100 +ToggleGroup\n  toggle a size=500x100\n  toggle b size=500x100");
  StepFrame(0.016);
  const Toggle a(row.Find("a")), b(row.Find("b"));
  EXPECT_TRUE(a.IsOn() && !b.IsOn());
  for (const Toggle& toggle : {a, b})
    toggle.OnChange([this, toggle](bool on) { trace += toggle.Name() + (on ? "+ " : "- "); });
  Tap({700, 960}, {700, 960});
  Tap({700, 960}, {700, 960});  // stays on
  a.SetQuietly(true);
  EXPECT_TRUE(a.IsOn() && !b.IsOn());
  EXPECT_EQ(trace, "b+ a- ");
}

TEST_F(Controls, ATextInputTakesTheKeysWhileItHasTheFocus) {
  const TextInput input(Make("input S size=1000x100 limit=5"));
  const auto type = [](const char* text) { Feed({InputEvent::Kind::Text, 0, {}, text, 0}); };
  type("no");
  Tap({540, 960}, {540, 960});
  EXPECT_TRUE(input.HasFocus());
  type("\na\té\r");  // pasted
  type("😀😀");      // two units each: the second has no room
  EXPECT_EQ(input.Get(), "aé😀");
  Feed({InputEvent::Kind::Backspace});
  EXPECT_EQ(input.Get(), "aé");
  EXPECT_EQ(Text(input.Find("shown")).Get().substr(0, 3), "aé");
  Tap({540, 100}, {540, 100});
  type("no");
  EXPECT_EQ(input.Get(), "aé");

  const TextInput words(Make("input S y=300 size=1000x100 multiline"));
  Tap({540, 1260}, {540, 1260});
  type("a");
  Feed({InputEvent::Kind::Enter});
  type("b");
  EXPECT_EQ(words.Get(), "a\nb");
}

TEST_F(Controls, ADropDownListOpensWhereThereIsRoom) {
  for (const float y : {800.f, -800.f}) {
    const DropDown rank(Make(("dropdown S size=600x96 y=" + std::to_string(y)).c_str()));
    rank.Offer({{"one"}, {"two"}, {"three"}}, 1);
    rank.OnChange([this](int choice) { trace += std::to_string(choice); });
    const Vec2 place{540, 960 + y}, third{540, place.y + (y > 0 ? -320.f : 90.f)};
    Tap(place, place);
    StepFrame(0.016);
    Tap(third, third);
    EXPECT_EQ(rank.Chosen(), 2);
    EXPECT_FALSE(rank.Find("list"));
    Tap(place, place);
    Tap({10, 960}, {10, 960});  // beside it
    EXPECT_FALSE(rank.Find("list"));
  }
  EXPECT_EQ(trace, "22");
}

}  // namespace
