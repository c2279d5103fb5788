// A singer's challenge while it is sung: hot notes are left alone, others are to be guarded, and good hits charge a burst of
// notes that strike him.

#include <algorithm>

#include "battle/goal.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/burst.h"
#include "mechanics/strike.h"
#include "platform/tree/tween.h"
#include "playroom/play_load.h"
#include "playroom/solo_rule.h"
#include "roles/own_roles_manager.h"
#include "solo/challenge/counts.h"
#include "stage/solo_stage.h"

namespace game {
namespace {

constexpr double kScare = 800, kShield = 3000;  // ms
constexpr double kRead = 9000;                  // ms of the song, until he knows it
constexpr int kHealth = 100, kHits = 100;       // where the challenge doesn't say
constexpr float kReach = 1.1f, kThrown = 0.3f;  // units of the stage
constexpr float kFlash = 0.45f;

const Install kHot([] {
  CurrentNoteModes().ChallengeFireNotes = [] { return Play::Latest->mode == PlayMode::RoleChallenge; };
});

// He stands where the song has nobody of its own.
Task<> LoadRoles(StageMetaModel, std::shared_ptr<PlayAssets> assets) {
  const auto challenge = Play::Latest->challenge;
  if (!challenge) co_return;
  auto roles = std::make_shared<ChallengeRoles>();
  roles->enemy = (co_await OwnRolesManager::Instance().LoadPrefabAsync(challenge->enemy, AniTypes::BF)).prefab;
  roles->player = (co_await OwnRolesManager::Instance().LoadPrefabAsync(challenge->owner, AniTypes::BF)).prefab;
  assets->Of<ChallengeRoles>() = roles;
}
const PlayLoad kRoles(LoadRoles);

class ChallengeRule : public SoloRule {
 public:
  explicit ChallengeRule(SoloPlay& play) : play_(play) {}

  void Follow(double now) override {
    if (now > kRead) hint.SetActive(false);
    if (!charge_.Full()) return;
    if (!TurnIntoStrokes(play_.timeline, now, Play::Latest->assets->chart.BeatMs(), "challenge")) return;
    charge_.Release();
    ShowCharge();
  }

  void Scored(GameDetailKeyType, EffectNodeType effect) override {
    if (!attacks_) return;
    if (effect != EffectNodeType::DPS) {
      if (charge_.Add()) SEPlayer::Instance().PlayOneShot("SE_Energy_Out");
      return ShowCharge();
    }
    counts_.boss_hp = std::max(counts_.boss_hp - 1, 0);
    ++counts_.strikes;
    SEPlayer::Instance().PlayOneShot("SE_UnderAttack");
    Jolt(enemy, -kThrown, kFlash);
    if (counts_.boss_hp == 0) FadeTo(enemy, 0.5f, 0.5);  // beaten, though he sings on
    ShowHealth();
  }

  void Recorded(const Note& note) override {
    if (note.IsCPUCell() || note.checks_passed > 0) return;  // of a hold its head
    const InnerHitResult result = (note.IsHold() ? note.head : note.result).innerHitResult;
    if (note.action->actionFlag == NoteActionFlag::Fire && IsValidScore(result)) {
      ++counts_.burnt;
      SEPlayer::Instance().PlayOneShot("SE_HitFire");
      if (!lies_there_) surprise_ = Scare(note.lane);
    }
    if (note.action->actionFlag != NoteActionFlag::Shield) return;
    const bool held = result != InnerHitResult::Miss;
    counts_.guarded += held;
    SEPlayer::Instance().PlayOneShot(held ? "SE_HitShield" : "SE_ShieldBroken");
    guards_ = held ? Guard() : Task<>();
    shield.SetActive(held);
    Jolt(enemy, kReach);
    if (!held) Jolt(player, kThrown, kFlash);
  }

  void Fallen(bool lies_there) override {
    lies_there_ = lies_there;
    surprise_.Cancel();
    scare.SetActive(false);
  }

 private:
  void Created() override {
    const SingerChallenge& challenge = *Play::Latest->challenge;
    attacks_ = challenge.about.Mode == RoleChallengeMode::Attack;
    const auto& rpg = challenge.about.RPG;
    full_ = counts_.boss_hp = rpg ? rpg->BossHP : kHealth;
    charge_.step = 1.f / float(std::max(rpg ? rpg->ChargeCount : kHits, 1));
    wish = WishOf(challenge);
    wish.Parent().SetActive(!wish.Get().empty());
    hint = I18N::Text(attacks_             ? TextKey("challenge_burst")
                      : counts_.has_guards ? TextKey("challenge_guard")
                                           : TextKey("challenge_hot"));
    hint.SetActive(attacks_ || counts_.has_guards || counts_.has_hot);
    attack.SetActive(attacks_);
    ShowCharge();
    ShowHealth();
  }

  static void Jolt(Object singer, float by, float light = 0) {  // out of his place, and back
    KillTweens(singer);
    singer.SetTint({}, {light, light, light, 0});
    TintTo(singer, {}, 0.25);
    MoveXTo(singer, by, 0.1, Ease::OutCubic).Next(MoveXTo(singer, 0, 0.3));
  }
  void ShowCharge() const { energy.SetAmount(charge_.value); }
  void ShowHealth() const {
    health.SetAmount(full_ > 0 ? float(counts_.boss_hp) / float(full_) : 0);
    hp = std::to_string(counts_.boss_hp) + "/" + std::to_string(full_);
  }
  Task<> Scare(GameDetailKeyType lane) {
    scare.SetActive(true);
    flame.SetPosition({kLaneX[size_t(lane)] / 2, 0});
    flame.SetScale(0.2f);
    ScaleTo(flame, 1.2f, 0.12, Ease::OutCubic);
    co_await Delay(kScare);
    scare.SetActive(false);
  }
  Task<> Guard() {
    co_await Delay(kShield);
    shield.SetActive(false);
  }

  SoloPlay& play_;
  ChallengeCounts& counts_ = (ChallengeCounts::Begin(*Play::Latest), ChallengeCounts::Of(*Play::Latest));
  Text wish = ui("wish"), hint = ui("hint"), hp = ui("hp");
  Image health = ui("health"), energy = ui("energy");
  Object attack = ui("attack"), shield = ui("shield"), scare = ui("scare"), flame = ui("flame");
  const Object player = FindObject("bfContainer"), enemy = FindObject("bossContainer");  // on the stage
  bool attacks_ = false, lies_there_ = false;
  int full_ = 0;
  Charge charge_;
  Task<> surprise_, guards_;
};
const SoloRuleKind kRule{PlayMode::RoleChallenge,
                         [](Object hud, SoloPlay& play) -> SoloRule* { return Open<ChallengeRule>(hud, play); }};

}  // namespace

ChallengeCounts& ChallengeCounts::Of(const Play& play) {
  auto& counts = play.assets->Of<ChallengeCounts>();
  if (!counts) counts = std::make_shared<ChallengeCounts>();
  return *counts;
}
void ChallengeCounts::Begin(const Play& play) {
  ChallengeCounts& counts = Of(play) = {};
  for (const BeatmapActionModel& note : play.assets->chart.Actions) {
    counts.has_hot |= note.actionFlag == NoteActionFlag::Fire;
    counts.has_guards |= note.actionFlag == NoteActionFlag::Shield;
  }
}

std::string WishOf(const SingerChallenge& challenge) {
  if (challenge.about.Mode == RoleChallengeMode::Attack && challenge.about.RPG)
    return I18N::TextWithArgs("challenge_strikes", {std::to_string(challenge.about.RPG->BossHP)});
  const Json& told = challenge.about.WinCondition;
  return told.IsObject() ? FromJson<WinCondition>(told).Text() : "";
}

}  // namespace game
