#pragma once
// One character of any kind in a menu. It stands on the lower edge of its object, is as large as that allows, and dances
// by itself. In a layout:  object singer width=300 height=400 +Figure

#include "stage/role_decor_container.h"

namespace game {

class Figure : public Component {
 public:
  Figure();
  enum class Act { Still, Idle, Fail, Cheer };
  Act act = Act::Idle;
  void Show(const std::optional<RoleModel>& role);  // with what it wears; none: nobody. Who is there already dances on

 private:
  void Frame() override;
  void Fit();
  Task<> ShowRevive(RoleModel role);

  RoleDecorContainer* const body_ = Object::Make("body", object).Add<RoleDecorContainer>();
  std::string shown_;
  RoleType kind_ = RoleType::Bf;
  Task<> loading_;
  IdleBeat beat_;
  bool cheers_ = false;
  float height_ = 0;  // of the object, as it was
};

}  // namespace game
