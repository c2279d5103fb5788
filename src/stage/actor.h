#pragma once
// Who stands on the stage of a battle. A stage is a set of places, each with an Actor; stages differ in where the
// places are.
//
//   Actor* rival = Object::Make("rival").Add<Actor>();
//   rival->Bring(team, true);
//   rival->SetBeat(chart.Bpm);
//   co_await rival->Suffer(blow);   // and is itself again, however that ends

#include "roles/own_roles_manager.h"
#include "songs/beatmap.h"
#include "stage/acting.h"
#include "stage/play_room_decor_asset.h"

namespace game {

inline constexpr float kOnStage = 1 / 190.f;  // the scale of a layout there
inline constexpr int kAboveBlows = 15;        // what is written above a head

// A character may bring a template for each. Of several that are taken, the highest one that it has shows.
enum class Form { Normal, Apocalypse, Entering, Leaving, Defend, Giant, Corrupt };

struct RoleLook {  // one character of a battle team
  RoleModel role;
  OwnRoleAssetsModel figure;
  std::map<Form, TemplatePtr> forms;  // but the normal one
  StageEffects effects;               // its own, and those of its win action: "effect_config", "kill_effect_config"
  std::shared_ptr<const PlayRoomDecorAsset> decors;
};
Task<std::optional<RoleLook>> LoadLook(RoleModel role);  // none when it can't be had

struct Spell {  // a shield, or what is left of a blow
  bool guards = false;
  TemplatePtr icon;   // none: the usual one
  float seconds = 0;  // that it lasts
  double since = RunningTime();
  float Left() const { return std::clamp(1 - float(RunningTime() - since) / seconds, 0.f, 1.f); }
};

struct BattleTeam {  // what a player brings into a battle
  std::vector<RoleLook> roles;
  std::vector<StageEffectPtr> entry;  // how they arrive
  Ranks rank = Ranks::None;           // of the player
};

class Actor : public Component {
 public:
  RoleDecorContainer* const body = object.GetOrAdd<RoleDecorContainer>();

  void Bring(std::shared_ptr<const BattleTeam> team, bool left);  // shows its first one; at the left they are mirrored
  static constexpr Vec2 kAlone = RoleDecorContainer::kFeet;       // the feet of a single singer
  // From there; at the left it is mirrored. Who is small wears no decorations, nor does a god.
  void Stand(Vec2 by, float scale, int order, double seconds = 0);
  void Cross(bool left, double seconds);  // to that side; on the way it turns
  void Grow(float size);                  // inwards from its outer edge, up to the ceiling; 1: as its place wants it
  float Largest() const;                  // the size with which it touches that
  Vec2 Feet() const;
  Vec2 Top() const;          // above his head when he stands still, whatever he does
  void ShowRole(int index);  // one that the team hasn't changes nothing
  void Sing(GameDetailKeyType lane, bool success);
  void SetBeat(double bpm);  // what it idles to; 0: it stands still
  Vec2 LabelPlace() const { return body->Head(); }
  const RoleLook& Look() const;  // of who is shown
  bool Shows(Form form) const;

  [[nodiscard]] Scope Take(Form form);                        // until the scope closes
  Task<> Change(std::function<void()> how);                   // down to the floor, there it happens, and up again
  [[nodiscard]] Scope Shield(StageEffectPtr look = nullptr);  // meanwhile nothing beats it

  Signal<> acted;  // it strikes somebody, or shields itself
  // They end with the effect, or with whoever awaits them, and leave nothing behind.
  Task<> Perform(StageEffectPtr effect);  // the attacker's part
  Task<> Defend(StageEffectPtr effect);   // a shield for "buff_duration" s, in a form of its own if there is one
  // The victim's; a new blow replaces the last. Unless shielded, it is beaten then, for so many s.
  Task<> Suffer(StageEffectPtr effect, float beaten = GhostTime());
  static float GhostTime();
  bool Beaten() const { return beaten_; }
  bool Reels() const { return blow_ && !beaten_; }  // a blow still lasts
  void Recover();                                   // at once, also from a blow that still lasts
  const Spell* Under() const;                       // null: it is itself

 private:
  void Frame() override;
  void Dress();
  void Face(bool left);
  void Place();
  void Tint(Tone tone);
  float Height() const { return body->Bare() ? bare_height_ : height_; }
  static Task<> Changes(Ref<Actor> self, std::function<void()> how);
  static Task<> Defends(Ref<Actor> self, StageEffectPtr effect);
  static Task<> Performs(Ref<Actor> self, StageEffectPtr effect);
  static Task<> Suffers(Ref<Actor> self, StageEffectPtr effect, float beaten);

  std::shared_ptr<const BattleTeam> team_;
  bool left_ = false, drawn_left_ = false;  // some are drawn for the left side
  bool god_ = false;
  int shown_ = -1;
  std::pair<TemplatePtr, bool> worn_;  // what it looks like, and whether with decorations
  Vec2 by_;
  float scale_ = 1, size_ = 1;                     // of its place, and what it has grown
  float height_ = 1, bare_height_ = 1, neck_ = 0;  // of what it looks like; the first with what it wears
  float side_ = 1;                                 // of the stage: -1 left, 1 right
  Tween walk_, crossing_;
  IdleBeat beat_;
  int taken_ = 0;  // numbers what scopes hold:
  std::map<int, Form> forms_;
  struct Guard {
    std::unique_ptr<Acting> look;
    std::optional<Spell> spell;  // one that ends by itself
  };
  std::map<int, Guard> shields_;
  std::optional<Acting> blow_;
  int blows_ = 0;
  bool beaten_ = false;
  Spell daze_;  // while it is beaten
  Tween tint_;
};

}  // namespace game
