#include "platform/tree/view.h"

#include <thread>

#include <gtest/gtest.h>

#include "platform/run/steps.h"
#include "platform/tree/pool.h"
#include "platform/tree/scene.h"
#include "platform/tree/theme.h"

using namespace platform;

namespace {

class First : public View {
 public:
  Text title = ui("title"), absent = ui_if("absent");
  Button next = ui("next");
  int taps = 0;

 private:
  Task<> Start() override {
    title = "hello";
    absent = "nothing happens";
    next.OnClick([this] { ++taps, Go(); });
    co_return;
  }
  Task<> Go() {
    co_await Delay(30);
    LoadScene("Second");
    title = "leaving";  // the caller's next steps still run
  }
  void Destroyed() override { order += "first gone "; }

 public:
  static inline std::string order;
};
const SceneType<First> kFirst;

class Second : public View {
  void Created() override { First::order += ActiveScene() + " created"; }
};
const SceneType<Second> kSecond;

class Views : public testing::Test {
 protected:
  void SetUp() override { ClearWorld(); }
  void TearDown() override { ClearWorld(); }
};

TEST_F(Views, WorkBeforeAnyoneDrawsThemAndLeadToTheNextScene) {
  SetScreenSize({540, 960});
  First::order.clear();
  LoadScene("First");
  for (int i = 0; i < 2; ++i) StepFrame(0.016);
  const Ref<First> first = FindAny<First>();
  ASSERT_TRUE(first);
  EXPECT_FALSE(first->absent);
  EXPECT_EQ(first->next.Caption(), "next");
  EXPECT_NE(VisibleTree().find("title \"hello\""), std::string::npos);

  auto steps = RunSteps("tap next; wait Second");
  for (int i = 0; i < 20 && !steps.Ended(); ++i) StepFrame(0.016);
  EXPECT_TRUE(steps.Ended());
  EXPECT_FALSE(first);
  EXPECT_EQ(First::order, "first gone Second created");
}

TEST_F(Views, LayoutsPlaceWidgetsAndNameTheirFaults) {
  const Object canvas = Object::Make("canvas");
  SetScreenSize({1080, 1920});
  canvas.MakeCanvas(0);
  const Object root = Layout::Parse("Sample", R"(box Sample left=40 right=40 top=100 height=200 color=#102030/0.5
  text title left=16 top=24 width=300 height=50 "A title"
  row buttons right=0 bottom=0 width=400 height=100 spacing=20  // of two
    button yes size=100x100 "Yes"
    button no size=100x80
  at title hidden
)")
                          .Make(canvas);
  LayOut();
  EXPECT_EQ(root.Size(), (Vec2{1000, 200}));
  EXPECT_FALSE(root.Find("title").Active());
  EXPECT_EQ(root.ToScreen() * Vec2{}, (Vec2{540, 1720}));
  const Object title = root.Find("title"), no = root.Find("buttons/no");
  EXPECT_EQ(title.ToScreen() * Vec2(), (Vec2{40 + 16 + 150, 1820 - 24 - 25}));
  EXPECT_EQ(no.ToScreen() * Vec2(), (Vec2{1040 - 400 + 120 + 50, 1620 + 50}));

  const std::pair<const char*, const char*> faults[] = {
      {"box A\n  thing b", "S.txt:2: unknown kind 'thing'"},
      {"box A\n  at b hidden", "S.txt:2: nothing is called 'b'"},
      {"box A\n  button back size=9", "S.txt:2: 'back' is a word, no object can be called so"},
      {"box A colr=red", "S.txt:1: unknown word 'colr'"},
      {"box A\n\n      text b", "S.txt:3: wrong indentation"},
      {"box A\n  text b \"open", "S.txt:2: a text without its closing quote"},
      {"", "S.txt:1: nothing in it"},
      {"box A color=nocolour", "S.txt:1: 'nocolour' is not a colour"},
  };
  for (const auto& [text, message] : faults) try {
      Layout::Parse("S", text).Make(canvas);
      ADD_FAILURE() << text;
    } catch (const LayoutError& error) {
      EXPECT_STREQ(error.what(), message);
    }
}

struct Label : Component {
  void Created() override { First::order += object.Name() + (object.Find("inner") ? "+ " : " "); }
};
const LayoutComponent<Label> kLabel("Label");

TEST_F(Views, AThemeStandsInForTheGamesOwnLook) {
  const Color ground = StyleColor("ground");
  UseTheme(Bundle::Read(PackBundle({{"style.txt", "accent #112233\nground 12\n"},
                                    {"PassBar.txt", "object PassBar\n  at nowhere x=1\n"},
                                    {"Odd.txt", "object Odd\n  use Even\n  object after\n"},
                                    {"Even.txt", "object Even\n  use Odd\n"},
                                    {"ResultStar.txt", "object ResultStar width=7 height=7\n"},
                                    {"PassLamp.txt", "object PassLamp colour=red\n"}})));
  EXPECT_EQ(StyleColor("accent"), *ParseColor("#112233"));
  EXPECT_EQ(StyleColor("ground"), ground);
  EXPECT_EQ(MakeLayout("ResultStar", {}).Size().x, 7);
  EXPECT_TRUE(MakeLayout("PassLamp", {}).FindBelow("level"));  // a faulty one counts as missing
  EXPECT_GT(MakeLayout("PassBar", {}).ChildCount(), 0);
  EXPECT_TRUE(MakeLayout("Odd", {}).Find("after")) << "two that use each other";
  UseTheme(std::nullopt);
  EXPECT_NE(StyleColor("accent"), *ParseColor("#112233"));
}

TEST_F(Views, CreatedHooksFindTheWholeLayoutInItsOrder) {
  First::order.clear();
  const auto layout =
      Layout::Parse("S", "box S +Label\n  box first +Label\n    box inner\n  box off hidden +Label\n  box last +Label");
  const Object made = layout.Make();
  EXPECT_EQ(First::order, "S first+ last ");
  made.Find("off").SetActive(true);
  EXPECT_EQ(First::order, "S first+ last off ");
  EXPECT_THROW(Layout::Parse("S", "box T +Label\n  box a angle=x").Make(), LayoutError);
  EXPECT_FALSE(FindObject("T"));  // nothing half-made stays
}

TEST_F(Views, PooledCopiesAreShownAnewAtEachTaking) {
  struct Counter : Component {
    int shown = 0;
    void Shown() override { ++shown; }
  };
  const auto layout = std::make_shared<const Layout>(Layout::Parse("Spark", "box Spark size=10x10"));
  const Object a = Object::Make("a"), b = Object::Make("b");
  const Object first = TakeCopy(layout, a), second = TakeCopy(layout, a);
  first.Add<Counter>();
  GiveBack(first);
  GiveBack(first);
  EXPECT_FALSE(first.Active());
  EXPECT_EQ(TakeCopy(layout, b), first);
  EXPECT_EQ(first.Parent(), b);
  EXPECT_EQ(first.Get<Counter>()->shown, 2);
  GiveBack(second);
  a.Destroy();
  EXPECT_TRUE(TakeCopy(layout, b));
}

TEST_F(Views, TouchesReachTheTopmostCatcherOnly) {
  SetScreenSize({1080, 1920});
  const Object below = Object::Make("below"), above = Object::Make("above");
  below.MakeCanvas(0), above.MakeCanvas(5);
  const auto button = [](Object on) { return Button(Layout::Parse("b", "button b size=400x400").Make(on)); };
  std::string clicked;
  const Button low = button(below), high = button(above);
  low.OnClick([&] { clicked += "low "; });
  high.OnClick([&] { clicked += "high "; });
  const auto tap = [] {
    Feed({InputEvent::Kind::Down, 1, {540, 960}, "", 0});
    EXPECT_EQ(Fingers().size(), 1u);
    Feed({InputEvent::Kind::Up, 1, {540, 960}, "", 0});
    EXPECT_TRUE(Fingers().empty());
    StepFrame(0.4);
    StepFrame(0.016);  // the next one isn't the second of two, nor came during that long frame
  };
  tap();
  high.SetClickable(false);
  tap();  // still in the way
  above.SetTakesTouches(false);
  tap();
  EXPECT_EQ(clicked, "high low ");
}

TEST_F(Views, APressedButtonShrinksWhateverScaleTheGameGivesIt) {
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  const Button button(Layout::Parse("b", "button b size=400x400").Make(canvas));
  Feed({InputEvent::Kind::Down, 1, ScreenSize() * 0.5f, "", 0});
  StepFrame(0.1);
  button.SetScale(2);
  EXPECT_FLOAT_EQ(button.ToWorld().a, 1.88f);
  Feed({InputEvent::Kind::Up, 1, ScreenSize() * 0.5f, "", 0});
  StepFrame(0.1);
  EXPECT_EQ(button.ToWorld().a, 2);
}

struct Restless : View {
  void Destroyed() override { Object::Make("left behind"); }
};
const SceneType<Restless> kRestless;

TEST_F(Views, TheSceneThatWasAskedForLastComesAndNothingStaysOfTheOld) {
  LoadScene("Restless");
  StepFrame(0.016);
  const auto ask_again = [](SceneLoad load) -> Task<> {
    try {
      co_await load.Done();
    } catch (const Cancelled&) {}
    co_await LoadScene("Second").Done();
    LoadScene("Restless");
  };
  ask_again(LoadScene("First", true));
  LoadScene("First");  // cancels the held one, whose waiter asks for another
  StepFrame(0.016);
  EXPECT_EQ(ActiveScene(), "Second");
  EXPECT_FALSE(FindObject("left behind"));
  StepFrame(0.016);
  EXPECT_EQ(ActiveScene(), "Restless");
}

TEST_F(Views, AStepThatCantBeDoneSaysWhich) {
  const auto run = [](std::string steps, std::string* to) -> Task<> {
    try {
      co_await RunSteps(steps);
    } catch (const StepError& error) {
      *to = error.what();
    }
  };
  for (const std::string fault :
       {"wait nowhere 0.05: not in time", "dance: there is no such step", "tap: words are missing",
        "sleep long: not a number", "shot /nowhere/x.png: The picture /nowhere/x.png can't be written",
        "finger 0 down: nothing is being played"}) {
    std::string said;
    run("sleep 0.01; " + fault.substr(0, fault.find(':')), &said);
    for (int i = 0; i < 1000 && said.empty(); ++i) {
      StepFrame(0.016);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(said.substr(0, fault.size()), fault);
  }
}

}  // namespace
