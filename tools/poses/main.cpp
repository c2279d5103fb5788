// Paints a template of a bundle's folder in all its states, for who draws it:
//
//   ninja -C build/check show_poses && build/check/tools/poses/show_poses assets/bundles/stage BF_selfmade poses.png
//
// With a state and, if you like, its seconds after them it shows how that one goes on. A template that has a single state,
// such as a background, is shown as the player sees it.

#include <cstdio>

#include "platform/tree/layout.h"
#include "platform/tree/scene.h"
#include "platform/tree/template.h"
#include "platform/ui/widgets.h"

using namespace platform;

int main(int argc, char** argv) try {
  if (argc < 4 || argc > 6) throw std::runtime_error("wanted: FOLDER NAME OUT.png [STATE [SECONDS]]");
  LoadFonts();
  const auto bundle = Bundle::Read(PackDirectory(argv[1]));
  const TemplatePtr figure = Template::Take(*bundle, argv[2]);
  if (!figure) throw std::runtime_error(std::string(argv[1]) + " has no " + argv[2] + ".txt");

  // Each state in a cell of its own, at its beginning and near its end.
  auto states = Animator(MovingPart(figure->Make())).Controller()->Parameters();
  ClearWorld();
  if (argc > 4) states.assign(10, argv[4]);
  const bool alone = states.size() < 2;
  const int columns = alone ? 1 : 5, rows = alone ? 1 : int(states.size() * 2 + 4) / 5;
  const Vec2 cell = alone ? Vec2{1080, 1920} : Vec2{400, 460};
  SetScreenSize({cell.x * float(columns), cell.y * float(rows)});
  const float size = alone ? 5 : 1.9f * float(rows);  // a cell is 3.8 high
  Object::Make("camera").Add<Camera>()->size = size;
  const float unit = cell.y * float(rows) / (2 * size);
  const auto show = [&](size_t state, int place) {
    const Object made = figure->Make();
    if (alone) return;
    Animator(MovingPart(made)).Trigger(states[state]);
    made.SetPosition({(float(place % columns) + 0.5f - float(columns) / 2) * cell.x / unit,
                      (float(rows) / 2 - float(place / columns) - 0.9f) * cell.y / unit});
    const Text caption{Object::Make("caption")};
    caption.SetPosition(made.Position() + Vec2{0, -0.22f});
    caption.SetScale(0.01f);
    caption.SetSize({300, 40});
    caption.SetFontSize(28);
    caption = states[state];
  };
  if (argc > 4) {
    const double seconds = argc > 5 ? std::atof(argv[5]) : 0.65;
    for (int place = 20; place-- > 0;) show(0, place), StepFrame(seconds / 19);
  } else {
    for (size_t i = 0; i < states.size(); ++i) show(i, int(i) * 2 + 1);
    StepFrame(0), StepFrame(0.25);
    for (size_t i = 0; i < states.size() && !alone; ++i) show(i, int(i) * 2);
  }
  DrawList list;
  DrawScene(list);
  SavePicture(*PaintPicture(list, StyleColor("ground")), argv[3]);
  ClearWorld();
} catch (const std::exception& error) {
  std::fprintf(stderr, "show_poses: %s\n", error.what());
  return 1;
}
