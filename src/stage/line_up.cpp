#include "stage/line_up.h"

#include "roles/team_roles.h"

namespace game {
namespace {

constexpr float kHeight = 2.95f;  // of the tallest, in units of the stage
constexpr double kPace = 120;     // beats a minute

struct Spot {
  float x, size;  // shares of the object's height, of the first one's size
};
constexpr Spot kSpots[3][3] = {{{0, 1}}, {{-0.24f, 0.9f}, {0.24f, 0.84f}}, {{0, 0.9f}, {-0.42f, 0.74f}, {0.42f, 0.74f}}};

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

void LineUp::Created() {
  beat_.Set(kPace);
  for (size_t i = figures_.size(); i-- > 0;) {
    const Object place = Object::Make("figure" + std::to_string(i), object);
    place.SetAnchors({0.5f, 0}, {0.5f, 0});
    figures_[i] = Object::Make("body", place).Add<RoleDecorContainer>();
    figures_[i]->LoadRoleFinishEvent = [this, i](auto&, auto&, Object role) {
      const Object body = figures_[i]->object;
      body.SetPosition(role.Position() * -body.Scale().x);  // from where the stage needs it
    };
  }
}

void LineUp::Show(const std::vector<RoleModel>& roles, Act act) {
  act_ = act;
  const size_t count = std::min(roles.size(), figures_.size());
  for (size_t i = 0; i < figures_.size(); ++i) {
    const std::string role = i < count ? roles[i].ConvertBFToPostInfo().Text() : "";  // with what he wears
    figures_[i]->object.Parent().SetActive(i < count);
    if (i < count) Place(i, count);
    if (std::exchange(shown_[i], role) != role && i < count) figures_[i]->LoadRoleWithDecor(roles[i]);
  }
}

void LineUp::Place(size_t index, size_t count) {
  const Spot& spot = kSpots[count - 1][index];
  const float height = object.Size().y;
  const Object body = figures_[index]->object;
  body.Parent().SetPosition({spot.x * height, 0});
  const float before = body.Scale().x, now = height / kHeight * spot.size;
  body.SetScale(now);
  body.SetPosition(body.Position() * (now / before));
}

void LineUp::Frame() {
  if (act_ == Act::Still || !beat_.Reached(FrameTime())) return;
  for (RoleDecorContainer* figure : figures_) {
    auto* singer = figure->object.Parent().Active() ? figure->GetRoleAnimator<SingerAnimator>() : nullptr;
    if (singer && act_ == Act::Idle) singer->PlayIdleIfNeed();
    if (singer && act_ == Act::Fail) singer->Sing(1, false);
    figure->PlayDecorsIdleIfNeed();
  }
}

}  // namespace game
