// Keys that press buttons, as a finger would.

#include <algorithm>

#include "platform/tree/layout.h"
#include "platform/ui/scroll.h"

namespace platform {
namespace {

Vec2 Middle(const Object& object) {
  const Rect place = object.LocalRect();
  return object.ToScreen() * Vec2{place.x + place.w / 2, place.y + place.h / 2};
}

bool WithinReach(const ButtonPart& button) {
  if (!button.clickable || !button.Enabled()) return false;
  for (Object at = Pick(Middle(button.object)); at; at = at.Parent())
    if (at == button.object) return true;
  return false;
}

// What is meant next has the accent's colour. Among several it is the largest, then the uppermost.
bool IsNext(const ButtonPart& button) { return button.object.GraphicColor() == StyleColor("accent"); }
bool ComesFirst(const ButtonPart* one, const ButtonPart* other) {
  const auto area = [](const ButtonPart* button) { return button->object.Size().x * button->object.Size().y; };
  if (area(one) != area(other)) return area(one) > area(other);
  return Middle(one->object).y > Middle(other->object).y;
}

Ref<ButtonPart> chosen;  // by the arrows, until a finger comes

std::vector<ButtonPart*> WithinReach() {
  std::vector<ButtonPart*> buttons = FindAll<ButtonPart>();
  std::erase_if(buttons, [](const ButtonPart* button) { return !WithinReach(*button); });
  return buttons;
}

template <class Condition>
ButtonPart* First(Condition meant) {
  std::vector<ButtonPart*> buttons = WithinReach();
  std::erase_if(buttons, [&](const ButtonPart* button) { return !meant(*button); });
  const auto first = std::ranges::min_element(buttons, ComesFirst);
  return first == buttons.end() ? nullptr : *first;
}

// The nearest one that way; what lies aside counts double.
ButtonPart* Neighbour(const ButtonPart& from, Vec2 way) {
  ButtonPart* nearest = nullptr;
  float least = 1e9f;
  for (ButtonPart* button : WithinReach()) {
    const Vec2 to = Middle(button->object) - Middle(from.object);
    const float ahead = to.x * way.x + to.y * way.y, aside = std::abs(to.x * way.y - to.y * way.x);
    if (ahead < 2 || ahead + 2 * aside >= least) continue;
    least = ahead + 2 * aside;
    nearest = button;
  }
  return nearest;
}

// A list moves on before the choice leaves it.
bool Scrolls(const ButtonPart& from, const ButtonPart* to, Vec2 way) {
  auto* list = from.object.GetAbove<ScrollPart>();
  if (!list || (to && to->object.GetAbove<ScrollPart>() == list)) return false;
  const float before = list->Offset(), along = list->horizontal ? way.x : -way.y;
  list->SetOffset(before + along * list->ViewLength() / 3);
  return list->Offset() != before;
}

void Choose(Vec2 way) {
  static const Scope finger = FingerDown.Subscribe([](const Finger&) { chosen = nullptr; });
  if (!chosen || !WithinReach(*chosen)) {
    chosen = First(IsNext);
    if (!chosen) chosen = First([](const ButtonPart&) { return true; });
    return;
  }
  ButtonPart* next = Neighbour(*chosen, way);
  if (!Scrolls(*chosen, next, way) && next) chosen = next;
}

}  // namespace

void PressByKey(InputEvent::Kind key) {
  using enum InputEvent::Kind;
  ButtonPart* meant = nullptr;
  switch (key) {
    case ArrowLeft: return Choose({-1, 0});
    case ArrowRight: return Choose({1, 0});
    case ArrowUp: return Choose({0, 1});
    case ArrowDown: return Choose({0, -1});
    case Back: meant = First([](const ButtonPart& button) { return button.back; }); break;
    case Enter: meant = chosen && WithinReach(*chosen) ? chosen.Get() : First(IsNext); break;
    default: return;
  }
  if (meant) meant->Click();
}

void DrawChosen(DrawList& list) {
  if (!chosen || !WithinReach(*chosen)) return;  // a dialog may lie over it
  const Rect place = chosen->object.LocalRect();
  list.Sliced(*ShapeSprite({.corner = 44, .line = 6}), chosen->object.ToScreen(),
              {place.x - 8, place.y - 8, place.w + 16, place.h + 16}, StyleColor("ink"));
}

}  // namespace platform
