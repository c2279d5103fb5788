#pragma once
// The stage of a single-player play: the player's character on the right, the rival on the left, the partner behind
// them, the background, and whom else the song brings. They nod on the beat and sing the notes.

#include "playroom/play_stage.h"
#include "stage/prefabs_list.h"
#include "stage/role_decor_container.h"

namespace game {

// The two of a role challenge, kept by the play's session. They stand in where the stage has nobody of its own.
struct ChallengeRoles {
  TemplatePtr player, enemy;
};

class GameRoleAnimationPresenter : public PlayStage {
 public:
  GameRoleAnimationPresenter();

  void UpdateAnimation(double now) override;
  void RefreshWith(const Note& note) override;
  void ChangeStage(const BeatmapAmbientModel& event) override;
  void ChangePlaying(bool playing) override;

  void TryInstantiateOthers(const std::vector<int>& ids);

 private:
  struct Beat {  // what a character idles to, in seconds
    double period = 0.5, timer = 0.5;
    bool Reached(double passed);
  };
  void FindTemplates();
  void SetBpm(double bpm);
  void ShowBf(size_t index);
  void ShowGf(size_t index);
  void ShowBoss(size_t index);
  void ShowBg(size_t index);
  void Animate(const Note& note);

  RoleDecorContainer* const bfContainer_ = Object::Make("bfContainer").Add<RoleDecorContainer>();
  RoleDecorContainer* const bossContainer_ = Object::Make("bossContainer").Add<RoleDecorContainer>();
  const bool is_challenge_;
  int assetFlag_ = 0;
  PrefabsList prefabs_;
  Object background_;
  Ref<LeadAnimator> bf_;
  Ref<PartnerAnimator> gf_;
  Ref<BossAnimator> boss_;
  std::vector<Ref<OtherAnimator>> others_;  // one place for each group
  int bfCurrent_ = 0, gfCurrent_ = 0, bossCurrent_ = 0, bgCurrent_ = 0;

  bool isPlaying_ = true;
  Beat bfBeat_, gfBeat_, bossBeat_, otherBeat_;

  // The player's hold: while a finger stays down, every second of its judgements moves the character.
  std::optional<GameDetailKeyType> holdLane_;
  int holdResults_ = 0;
  // The rival's: it moves again and again until the note ends.
  const Note* rivalHold_ = nullptr;
  double sinceRepeat_ = 0, sinceHold_ = 0;
};

}  // namespace game
