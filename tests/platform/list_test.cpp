#include "platform/ui/list.h"

#include <gtest/gtest.h>

#include "platform/run/steps.h"
#include "platform/tree/scene.h"

using namespace platform;

namespace {

struct SongRow : View {
  Text title = ui("title");
  Button play = ui("play");
};
struct Headline : View {
  Text title = ui("title");
};

class Lists : public testing::Test {
 protected:
  Lists() {
    ClearWorld();
    SetScreenSize({1080, 1920});
    canvas = Object::Make("canvas");
    canvas.MakeCanvas(0);
    list = List(Layout::Parse("songs", "list songs size=1000x1000 spacing=10 padding=0x50").Make(canvas));
  }
  ~Lists() override { ClearWorld(); }
  std::string Seen() const {
    std::string rows;
    for (Object row : list.Content().Children())
      if (row.Active()) rows += row.Name() + ":" + Text(row.FindBelow("title")).Get() + " ";
    return rows;
  }
  Object canvas;
  List list;
};

TEST_F(Lists, KeepViewsOnlyForTheRowsThatAreSeen) {
  int count = 5000, fills = 0;
  list.Rows<SongRow>(
      190, [&] { return count; },
      [&](SongRow& row, int i) {
        row.title = "s" + std::to_string(i);
        ++fills;
      });
  list.Reload();
  EXPECT_EQ(fills, 5);  // inside the call
  EXPECT_EQ(list.part()->ContentLength(), 5000 * 200 - 10 + 100);
  EXPECT_EQ(list.Row(1).ToScreen() * Vec2{}, (Vec2{540, 1460 - 50 - 200 - 95}));

  list.JumpTo(2500, 0.5, 0.5);
  EXPECT_EQ(list.Row(2500).ToScreen() * Vec2{}, (Vec2{540, 960}));
  EXPECT_EQ(list.RowAt(list.part()->Offset() + 500), 2500);
  for (int i = 0; i < 400; ++i) list.part()->Move(list.part()->Offset() + 50);
  EXPECT_LE(list.Content().ChildCount(), 8);
  EXPECT_EQ(Text(FindVisible("songs/2600/title")).Get(), "s2600");

  count = 2, fills = 0;
  list.Reload();
  EXPECT_EQ(list.Position(), 1);
  list.Refresh(1);
  EXPECT_EQ(fills, 3);
  EXPECT_EQ(list.Row(2), Object());
  list.Clear();
  EXPECT_EQ(Seen(), "");
}

TEST_F(Lists, MixTemplatesAndSizes) {
  std::vector<std::string> words{"A", "a1", "a2", "B", "b1"};
  list.SetSource({[&] { return static_cast<int>(words.size()); },
                  [&](int row) { return words[row].size() == 1 ? 90.f : 390.f; },
                  [&](int row) -> View* {
                    if (words[row].size() > 1) {
                      auto* song = list.Take<SongRow>();
                      song->title = words[row];
                      return song;
                    }
                    auto* headline = list.Take<Headline>();
                    headline->title = words[row];
                    return headline;
                  }});
  list.Reload();
  EXPECT_EQ(Seen(), "0:A 1:a1 2:a2 3:B ");
  words = {"x1", "X"};  // the same places with other templates
  list.Refresh();
  EXPECT_TRUE(list.Row(0).Get<SongRow>() && list.Row(1).Get<Headline>());
}

TEST_F(Lists, MayChangeInTheirScrolledEventButNotWhileARowIsFilled) {
  int count = 100, errors = 0;
  SetErrorSink([&](std::exception_ptr) { ++errors; });
  std::function<void()> while_filling;
  list.Rows<SongRow>(
      190, [&] { return count; },
      [&](SongRow& row, int i) {
        row.title = "s" + std::to_string(i);
        if (const auto action = std::exchange(while_filling, nullptr)) action();
      });
  list.OnScroll([&](float) {
    if (count == 100) count = 3, list.Reload();
  });
  list.Reload();
  list.JumpTo(50);
  EXPECT_EQ(Seen(), "0:s0 1:s1 2:s2 ");

  while_filling = [&] { list.Clear(); };
  list.Reload();
  EXPECT_EQ(errors, 1);
  list.Reload();
  EXPECT_EQ(list.Row(2).Name(), "2");
  while_filling = [&] { list.Destroy(); };
  list.Refresh();
  SetErrorSink(nullptr);
  EXPECT_FALSE(list);
}

TEST_F(Lists, CanBeGridsAndCarousels) {
  const auto name = [](SongRow& row, int i) { row.title = std::to_string(i); };
  list.Cells<SongRow>(3, 300, [] { return 8; }, name);
  list.Reload();
  EXPECT_EQ(Text(list.Row(1).Find("1").FindBelow("title")).Get(), "4");
  EXPECT_EQ(list.Row(2).ChildCount(), 2);
  EXPECT_FLOAT_EQ(list.Row(0).Child(0).Size().x, (1000 - 2 * 10) / 3.f);

  const List pages(Layout::Parse("pages", "list pages size=1000x400 horizontal").Make(canvas));
  pages.Rows<SongRow>(1000, [] { return 3; }, name);
  pages.Reload();
  const auto rest = [&](double seconds) {
    for (; seconds > 0; seconds -= 0.1) StepFrame(0.1);
    return std::lround(pages.part()->Offset());
  };
  pages.Snap();
  pages.part()->Move(700);
  pages.part()->drag_ended();
  EXPECT_EQ(rest(1), 1000);
  pages.Snap(2);
  EXPECT_EQ(rest(3), 2000);
  EXPECT_EQ(rest(2), 0);
}

}  // namespace
