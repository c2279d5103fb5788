#pragma once
// Who stands on the stage of a battle. A stage is a set of places, each with an Actor; stages differ in where the
// places are.
//
//   Actor* rival = Object::Make("rival").Add<Actor>();
//   rival->Bring(team, true);
//   rival->SetBeat(chart.Bpm);

#include "roles/own_roles_manager.h"
#include "songs/beatmap.h"
#include "stage/play_room_decor_asset.h"
#include "stage/role_decor_container.h"
#include "stage/stage_effect.h"

namespace game {

struct RoleLook {  // one character of a battle team
  RoleModel role;
  OwnRoleAssetsModel figure;
  std::shared_ptr<const PlayRoomDecorAsset> decors;
};
struct BattleTeam {  // what a player brings into a battle
  std::vector<RoleLook> roles;
  std::vector<StageEffectPtr> entry;  // how they arrive
};

class Actor : public Component {
 public:
  RoleDecorContainer* const body = object.GetOrAdd<RoleDecorContainer>();

  void Bring(std::shared_ptr<const BattleTeam> team, bool left);  // shows its first one; at the left they are mirrored
  void ShowRole(int index);                                       // one that the team hasn't changes nothing
  void Sing(GameDetailKeyType lane, bool success);
  void Say(const EmoticonInfoModel& emoticon);  // above its head, for a while
  void SetBeat(double bpm);                     // what it idles to; 0: it stands still
  Vec2 LabelPlace() const;                      // above its head, in the world

 private:
  void Frame() override;

  std::shared_ptr<const BattleTeam> team_;
  bool left_ = false;
  int shown_ = -1;
  IdleBeat beat_;
};

}  // namespace game
