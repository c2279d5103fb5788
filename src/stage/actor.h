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

enum class Form { Normal, Giant, Corrupt, Defend };  // a character may bring a template for each

struct RoleLook {  // one character of a battle team
  RoleModel role;
  std::map<Form, TemplatePtr> forms;              // but the normal one
  std::map<std::string, StageEffectPtr> effects;  // by their names in its bundle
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
  static constexpr Vec2 kAlone{1.6f, 0.6f};                       // the feet of a single singer, as templates have them
  // From there; at the left it is mirrored. Who is small wears no decorations.
  void Stand(Vec2 by, float scale, int order, double seconds = 0);
  Vec2 Feet() const;
  void ShowRole(int index);  // one that the team hasn't changes nothing
  void Sing(GameDetailKeyType lane, bool success);
  void Say(const EmoticonInfoModel& emoticon);  // above its head, for a while
  void SetBeat(double bpm);                     // what it idles to; 0: it stands still
  Vec2 LabelPlace() const;                      // above its head, in the world

  [[nodiscard]] Scope Take(Form form);    // until the scope closes; the latest one shows
  [[nodiscard]] Scope Shield();           // meanwhile nothing beats it
  Task<> Perform(StageEffectPtr effect);  // the attacker's part
  Task<> Suffer(StageEffectPtr effect);  // then it is beaten for a while, unless shielded. A new blow replaces the last
  bool Beaten() const { return beaten_; }
  const BattleTeam* team() const { return team_.get(); }
  void Recover();  // at once

 private:
  void Frame() override;
  void Dress();
  Task<> Play(StageEffectPtr effect, bool attacks);
  Task<> StayBeaten();

  std::shared_ptr<const BattleTeam> team_;
  bool left_ = false;
  int shown_ = -1;
  bool decorated_ = true;
  IdleBeat beat_;
  std::vector<std::pair<int, Form>> forms_;  // those taken, by number
  int next_form_ = 0, shields_ = 0;
  bool beaten_ = false;
  Task<> blow_, suffering_;
};

}  // namespace game
