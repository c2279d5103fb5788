#pragma once
// One to three characters side by side, as cards show a player's team. They stand on the lower edge of their object:
//
//   LineUp* team = Open<LineUp>(ui("team"));
//   team->Show(TeamOf(user));

#include "models/user.h"
#include "platform/tree/view.h"
#include "stage/figure.h"

namespace game {

class LineUp : public View {
 public:
  LineUp();
  using Act = Figure::Act;
  void Show(const std::vector<RoleModel>& roles, Act act = Act::Idle);  // what is there already goes on dancing
  void SetAct(Act act);
  void LookLeft() const { object.SetScale({-1, 1}); }

 private:
  std::array<Figure*, 3> figures_{};  // the first one stands in front
};

}  // namespace game
