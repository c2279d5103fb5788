// Where a long list stands. It lies beside the list, shows while that moves, and a finger on it runs through all of it:
//
//   list singers left=36 right=36 top=148 bottom=208
//   object right=0 width=64 top=148 bottom=208 +ScrollBar

#include "platform/draw/screen.h"
#include "platform/tree/layout.h"
#include "platform/ui/scroll.h"
#include "platform/ui/widgets.h"

namespace game {
namespace {
using namespace platform;

constexpr double kShown = 2, kFade = 0.25;  // seconds
constexpr float kLeast = 112;

class ScrollBar : public Component, public Touchable {
  void Created() override {
    for (const Object& sibling : object.Parent().Children())
      if (auto* part = sibling.Get<ScrollPart>()) list = part;
    grip.SetActive(false);
  }

  void Frame() override {
    if (!list) return;
    const float offset = list->Offset(), room = list->Room();
    const bool moved = std::exchange(seen, offset) != offset;
    left = held || moved ? kShown : left - UnscaledFrameTime();
    grip.SetActive(room > 0 && left > 0);
    if (!grip.Active()) return;
    const float length = object.Size().y, view = list->ViewLength();
    grip.SetSize({object.Size().x, std::max(kLeast, length * view / (view + room))});
    grip.SetPosition({0, (0.5f - std::clamp(offset / room, 0.f, 1.f)) * Way()});
    grip.SetAlpha(static_cast<float>(std::min(1.0, left / kFade)));
  }

  float Way() const { return object.Size().y - grip.Size().y; }
  float HeightOf(const Finger& finger) const { return (object.ToScreen().Inverse() * finger.point).y; }

  void Press(const Finger& finger) override {
    held = true;
    grabbed = HeightOf(finger) - grip.Position().y;
  }
  bool Drag(const Finger& finger) override {
    if (list && Way() > 0) list->SetOffset((0.5f - (HeightOf(finger) - grabbed) / Way()) * list->Room());
    return true;
  }
  void Release(const Finger&, bool) override { held = false; }
  void Cancel() override { held = false; }

  Ref<ScrollPart> list;
  const Object grip =
      Layout::Parse("grip", "image grip catch color=ink/0\n  image width=12 top=0 bottom=0 corner=6 color=quiet")
          .Make(object);
  float seen = 0, grabbed = 0;
  double left = 0;
  bool held = false;
};
const LayoutComponent<ScrollBar> kScrollBar("ScrollBar");

}  // namespace
}  // namespace game
