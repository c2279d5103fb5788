#include "stage/line_up.h"

#include "roles/team_roles.h"

namespace game {
namespace {

struct Spot {
  float x, size;  // shares of the object's height, of the first one's size
};
constexpr Spot kSpots[3][3] = {
    {{0, 1}}, {{-0.24f, 0.9f}, {0.24f, 0.84f}}, {{0, 0.9f}, {-0.42f, 0.74f}, {0.42f, 0.74f}}};

}  // namespace

std::vector<RoleModel> TeamOf(const UserModel& user) {
  std::vector<RoleModel> team;
  for (const auto& role : user.BattleBFs)
    if (role) team.push_back(*role);
  if (team.empty()) team.push_back(user.BF.value_or(OwnRolesManager::Instance().DefaultBfModel()->Role));
  return team;
}

std::vector<RoleModel> OwnTeam() {
  std::vector<RoleModel> team;
  for (const auto& role : TeamRoles::Instance().Now())
    if (role) team.push_back(*role);
  return team;
}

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
  const float height = object.Size().y;
  for (size_t i = 0; i < figures_.size(); ++i) {
    const Object place = figures_[i]->object;
    place.SetActive(i < count);
    if (i >= count) continue;
    const Spot& spot = kSpots[count - 1][i];
    place.SetPosition({spot.x * height, 0});
    place.SetSize({0, height * spot.size});
    figures_[i]->Fit();
    figures_[i]->Show(roles[i]);
  }
}

void LineUp::SetAct(Act act) {
  for (Figure* figure : figures_) figure->act = act;
}

}  // namespace game
