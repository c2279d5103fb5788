#pragma once
// The stage of a single-player play: the player's character on the right, the rival on the left, the partner behind
// them, the background, and whom else the song brings. They nod on the beat and sing the notes.

#include "playroom/play_stage.h"
#include "songs/play.h"
#include "stage/backdrop.h"
#include "stage/role_decor_container.h"
#include "stage/stage_figures.h"

namespace game {

// The two of a role challenge, kept by the play's session. They stand in where the stage has nobody of its own.
struct ChallengeRoles {
  TemplatePtr player, enemy;
};

class SoloStage : public PlayStage {
 public:
  explicit SoloStage(const Play& play);

  void UpdateAnimation(double now) override;
  void RefreshWith(const Note& note) override;
  void ChangeStage(const BeatmapAmbientModel& event) override;
  void SetPlaying(bool playing) override;

  void TryInstantiateOthers(const std::vector<int>& ids);

 private:
  void ShowBf(size_t index);
  void ShowGf(size_t index);
  void ShowBoss(size_t index);
  void Animate(const Note& note);

  RoleDecorContainer* const bfContainer_ = Object::Make("bfContainer").Add<RoleDecorContainer>();
  RoleDecorContainer* const bossContainer_ = Object::Make("bossContainer").Add<RoleDecorContainer>();
  const std::shared_ptr<PlayAssets> assets_;
  const bool is_challenge_;
  const PlayType side_;
  const int assetFlag_;
  const StageFigures figures_;
  Backdrop backdrop_;
  Ref<SingerAnimator> bf_;
  Ref<PartnerAnimator> gf_;
  Ref<SingerAnimator> boss_;
  std::vector<Ref<OtherAnimator>> others_;  // one place for each group
  int bfCurrent_ = 0, gfCurrent_ = 0, bossCurrent_ = 0;

  bool isPlaying_ = true;
  double now_ = 0;  // ms
  IdleBeat bfBeat_, gfBeat_, bossBeat_, otherBeat_;

  // The player's hold: while a finger stays down, every second of its judgements moves the character.
  std::optional<GameDetailKeyType> holdLane_;
  int holdResults_ = 0;
  // The rival's: it moves again and again until the note ends.
  const Note* rivalHold_ = nullptr;
  double sinceRepeat_ = 0, sinceHold_ = 0;
};

}  // namespace game
