#pragma once
// A guest of the stage, who belongs to nobody: it comes, dances for a side, grows by levels, strikes and leaves.
//
//   Npc* choir = Object::Make("guest").Add<Npc>();
//   choir->Bring(NpcLook::Take(*bundle, "canary_choir"), 0, Npc::kMiddle);
//   choir->place.Want(Npc::kRight);
//   co_await choir->Leave();

#include "mechanics/strike.h"
#include "platform/data/bundle.h"
#include "platform/run/follower.h"

namespace game {

// Its bundle: "config.json" names its levels, {"levels": ["alone", {"name": "proud", "at_once": true}]}; one that is
// "behind" is a place, or a film, in which all sing. What it can do are effects of their own: "entry", "attack",
// "attack_all", "exit", "even", "song". A guest moves in them as an attacker does.
struct NpcLook {
  struct Level {
    std::string name;
    TemplatePtr figure;
    bool at_once = false, behind = false;
  };
  std::string id;
  Bundle bundle;
  std::vector<Level> levels;
  std::map<std::string, StageEffectPtr> clips;
  std::map<int, std::vector<EmoticonInfoModel>> emoticons;                      // by mood
  static std::shared_ptr<const NpcLook> Take(Match& match, const Json& guest);  // as a match names it; none: not there
};
using NpcLookPtr = std::shared_ptr<const NpcLook>;

struct Aloft {};  // in Match::loaded: the stage is above the ground now

class Npc : public Component {
 public:
  enum Mood { Happy, Sad, Sarcastic };
  static constexpr Vec2 kMiddle{0, 1.6f}, kLeft{-0.6f, 1.6f}, kRight{0.6f, 1.6f};  // of the stage

  void Bring(NpcLookPtr look, int first_level, Vec2 at);  // at once; none: nobody
  Task<> Enter(NpcLookPtr look, int first_level, Vec2 at);
  Task<> Play(std::string clip, std::vector<Ref<Actor>> victims = {});
  Task<> Attack(std::vector<Ref<Actor>> victims);  // one, or a whole side
  Task<> Leave(std::string clip = "exit");
  bool Here() const { return look_ != nullptr; }
  const NpcLookPtr& Look() const { return look_; }

  void SetBeat(double bpm) { beat_.Set(bpm, IdleBeat::kCalm); }
  const bool* muted = nullptr;  // by the player; none: never
  void Sing(GameDetailKeyType lane, bool success);
  void Say(Mood mood);  // one of its emoticons, at most one a second
  void Fly(bool flies);

  Follower<int> level{0, [this](int wish) { return Grow(wish); }};  // in a white flash
  Follower<bool> faces_left{true, [this](bool wish) { return Turn(wish); }};
  Follower<Vec2> place{kMiddle, [this](Vec2 wish) { return Go(wish); }};

 private:
  void Frame() override;
  void Destroyed() override { behind_.Destroy(); }
  const NpcLook::Level& LevelAt(int level) const;
  void Show(int level);
  Task<> Spread(NpcLook::Level place);
  Task<> Grow(int wish);
  Task<> Turn(bool left);
  Task<> Go(Vec2 to);

  // Each movement has an object of its own: none undoes another.
  const Object turned_ = Object::Make("turned", object);
  RoleDecorContainer* const body_ = Object::Make("body", turned_).Add<RoleDecorContainer>();
  NpcLookPtr look_;
  Object behind_;
  Task<> spreading_;
  IdleBeat beat_;
  double said_ = -1;
  Tween flash_;
  bool flies_ = false;
};

}  // namespace game
