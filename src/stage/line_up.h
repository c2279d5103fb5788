#pragma once
// One to three characters side by side, as cards show a player's team. They stand on the lower edge of their object:
//
//   LineUp* team = Open<LineUp>(ui("team"));
//   team->Show(TeamOf(user));

#include "models/user.h"
#include "stage/role_decor_container.h"

namespace game {

std::vector<RoleModel> TeamOf(const UserModel& user);  // for battles; without one, the singer
std::vector<RoleModel> OwnTeam();

class LineUp : public View {
 public:
  enum class Act { Still, Idle, Fail };
  void Show(const std::vector<RoleModel>& roles, Act act = Act::Idle);  // what is there already goes on dancing
  void SetAct(Act act) { act_ = act; }
  void LookLeft() const { object.SetScale({-1, 1}); }

 private:
  void Created() override;
  void Frame() override;
  void Place(size_t index, size_t count);

  std::array<RoleDecorContainer*, 3> figures_{};  // the first one stands in front
  std::array<std::string, 3> shown_;
  Act act_ = Act::Idle;
  IdleBeat beat_;
};

}  // namespace game
