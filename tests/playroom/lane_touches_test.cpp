#include "playroom/lane_touches.h"

#include <gtest/gtest.h>

#include "platform/tree/scene.h"
#include "platform/ui/widgets.h"

namespace game {
namespace {
using namespace platform;

std::string Text(const LaneTouches::Lanes& lanes) {
  std::string text;
  for (const bool down : lanes) text += down ? '1' : '0';
  return text;
}

TEST(TouchedLanes, ReportAllLanesWheneverOneChanges) {
  ClearWorld();
  SetScreenSize({1080, 1920});
  const Object canvas = Object::Make("canvas");
  canvas.MakeCanvas(0);
  const Object button = Object::Make("button", canvas);
  button.SetSize({100, 100});
  const Button pause(button);
  std::string reports;
  canvas.Add<LaneTouches>()->TouchStatusChangedHandler = [&](const auto& lanes, double) {
    reports += Text(lanes) + " ";
  };
  StepFrame(0.016);

  using enum InputEvent::Kind;
  const struct {
    const char* what;
    std::vector<InputEvent> events;
    const char* reports;
  } cases[] = {
      {"a border belongs to the left lane", {{Down, 1, {270, 50}}}, "1000 "},
      {"a finger may leave its lane", {{Move, 1, {270.5f, 50}}}, "0100 "},
      {"until it is lifted", {{Up, 1, {270.5f, 50}}}, "0000 "},
      {"beyond the sides", {{Down, 1, {-5, 50}}, {Down, 2, {1085, 1900}}}, "1000 1001 "},
      {"below the screen", {{Move, 1, {20, -1}}, {Move, 2, {1000, 1921}}}, "0000 "},
      {"one that stands for two", {{Move, 1, {600, 50}}, {Move, 2, {700, 50}}}, "0010 "},
      {"is let go by the last", {{Up, 1, {600, 50}}}, ""},
      {"let go and pressed within a frame", {{Up, 2, {600, 50}}, {Down, 2, {600, 50}}}, "0000 0010 "},
      {"a button is no lane", {{Up, 2, {600, 50}}, {Down, 3, {540, 960}}}, "0000 "},
      {"wherever its finger goes", {{Move, 3, {900, 50}}, {Up, 3, {900, 50}}}, ""},
  };
  for (const auto& c : cases) {
    reports.clear();
    for (const InputEvent& event : c.events) Feed(event);
    StepFrame(0.016);
    EXPECT_EQ(reports, c.reports) << c.what;
  }
  ClearWorld();
}

}  // namespace
}  // namespace game
