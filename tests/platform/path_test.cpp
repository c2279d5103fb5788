#include "platform/draw/path.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"
#include "platform/tree/template.h"

namespace platform {
namespace {

// What a path covers: the picture of 100 x 100 pixels around it, a letter for each pixel asked.
std::string Seen(std::string_view d, float line, std::initializer_list<Vec2> points) {
  SetScreenSize({100, 100});
  Object::Make("camera").Add<Camera>()->size = 50;
  auto* path = Object::Make("path").Add<PathPart>();
  path->SetPath(d);
  path->SetLine(line);
  DrawList list;
  DrawScene(list);
  const TexturePtr picture = PaintPicture(list, Color::Hex(0));
  std::string seen;
  for (const Vec2 p : points) seen += picture->Pixels()[size_t((50 - p.y) * 100 + 50 + p.x) * 4] > 128 ? '#' : '.';
  ClearWorld();
  SetScreenSize({1080, 1920});
  return seen;
}

TEST(Path, ClosedFiguresAreFilledAndOpenOnesAreLines) {
  const auto box = {Vec2{0, 0}, {-25, 15}, {-35, 15}, {25, -25}};
  EXPECT_EQ(Seen("M-30 -20 L30 -20 L30 20 L-30 20 Z", 0, box), "##..");
  EXPECT_EQ(Seen("m-30 20 h60 v-40 h-60 z", 0, box), "##..") << "the other way round";
  EXPECT_EQ(Seen("M-30 0 H30", 6, {{0, 0}, {0, 2}, {0, 6}, {-32, 0}, {-36, 0}}), "##.#.") << "with round ends";
  EXPECT_EQ(Seen("M-30 -20 Q0 60 30 -20 Z", 0, {{0, 15}, {0, 25}, {-25, 0}}), "#..");
  EXPECT_EQ(Seen("M-30 -30 L30 -30 L30 30 L10 30 L10 -10 L-10 -10 L-10 30 L-30 30 Z", 0, {{0, 10}, {20, 10}, {0, -20}}),
            ".##")
      << "a notch stays open";
}

TEST(Path, RefusesWhatItCannotRead) {
  PathPart path;
  for (const char* wrong : {"L1 2", "M1", "M0 0 L1 x", "M0 0 Z 5 5", "M0 0 Z L3 3", "M0 0 K4 4", "M0 0 L1e99 0"})
    EXPECT_THROW(path.SetPath(wrong), std::invalid_argument) << wrong;
}

TEST(Template, BringsItsOwnMovesOrThoseOfItsFolder) {
  const auto bundle = Bundle::Read(PackBundle({{"A.txt", "object A\n  object arm"},
                                               {"B_ugoku.txt", "object B_ugoku\n  object body"},
                                               {"A.moves.txt", "Wave\n arm x 0:5"},
                                               {"moves.txt", "Idle loop"}}));
  EXPECT_EQ(Template::Take(*bundle, "C"), nullptr);
  const Object a = Template::Take(*bundle, "A")->Make(), b = Template::Take(*bundle, "B_ugoku")->Make();
  StepFrame(0);
  EXPECT_EQ(Animator(a).State(), "Wave");
  EXPECT_EQ(a.Child(0).Position().x, 5);
  EXPECT_EQ(b.Get<AnimatorPart>(), nullptr);
  EXPECT_EQ(Animator(MovingPart(b)).State(), "Idle");
  ClearWorld();
}

}  // namespace
}  // namespace platform
