#pragma once
// One character on a small stage, who dances by itself and reacts to a tap. The object's place is where it stands.

#include "stage/role_decor_container.h"

namespace game {

class FigureStage : public Component {
 public:
  void Show(std::optional<RoleModel> role, AniTypes type, const RoleModel::Decorations& decors = {});
  void React();       // a movement, and its call
  void Call() const;  // three notes in its own voice
  RoleDecorContainer* const figure = Object::Make("figure", object).Add<RoleDecorContainer>();

 private:
  void Created() override;
  void Frame() override;
  void Dance();
  Task<> ShowFallen();

  std::optional<RoleModel> role_;
  AniTypes type_ = AniTypes::BF;
  Task<> loading_;
  AudioClip last_sound_;         // of a revive
  double idle_ = 0, dance_ = 0;  // seconds since the last one
  int move_ = 0;
};

}  // namespace game
