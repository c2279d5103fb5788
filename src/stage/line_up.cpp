#include "stage/line_up.h"

namespace game {
namespace {

struct Spot {
  float x, size;  // shares of the object's height, of the first one's size
};
constexpr float kTallest[] = {1100, 920, 740};  // one, two, three of them: so that all have room on a tall screen, too
constexpr float kOfWidth = 0.8f;                // so tall are three at most, of their object's width
constexpr Spot kSpots[3][3] = {
    {{0, 1}}, {{-0.24f, 0.9f}, {0.24f, 0.84f}}, {{0, 0.9f}, {-0.42f, 0.74f}, {0.42f, 0.74f}}};

}  // namespace

LineUp::LineUp() {
  for (size_t i = figures_.size(); i-- > 0;) {
    const Object place = Object::Make("figure" + std::to_string(i), object);
    place.SetAnchors({0.5f, 0}, {0.5f, 0});
    place.SetPivot({0.5f, 0});
    figures_[i] = place.Add<Figure>();
  }
}

void LineUp::Show(const std::vector<RoleModel>& roles, Act act) {
  SetAct(act);
  const size_t count = std::min(roles.size(), figures_.size());
  float height = std::min(object.Size().y, count ? kTallest[count - 1] : 0);
  if (count == 3) height = std::min(height, object.Size().x * kOfWidth);
  for (size_t i = 0; i < figures_.size(); ++i) {
    const Object place = figures_[i]->object;
    place.SetActive(i < count);
    if (i >= count) continue;
    const Spot& spot = kSpots[count - 1][i];
    place.SetPosition({spot.x * height, 0});
    place.SetSize({0, height * spot.size});
    RoleModel role = roles[i];
    if (i > 0) role.RoleLocationDecorInfoDict.reset();  // what he wears would hide the others
    figures_[i]->Show(role);
  }
}

void LineUp::SetAct(Act act) {
  for (Figure* figure : figures_) figure->act = act;
}

}  // namespace game
