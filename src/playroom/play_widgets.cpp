#include "playroom/play_widgets.h"

#include "foundation/head_icon_manager.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "shell/user_profile_manager.h"
#include "songs/play.h"

namespace game {
using namespace platform;

namespace {

constexpr double kSoonAfter = 0.1;  // seconds in which the next judgement shortens its movements
constexpr float kHead = 60;
constexpr float kMilestones[] = {1 / 3.f, 2 / 3.f, 0.99f};  // shares of the song

}  // namespace

JudgementLook LookOf(InnerHitResult result) {
  switch (result) {
    case InnerHitResult::Perfect: return {TextKey("play_perfect"), "accent"};
    case InnerHitResult::Great: return {TextKey("play_great"), "good"};
    case InnerHitResult::Good: return {TextKey("play_good"), "lane2"};
    default: return {TextKey("play_miss"), "warn"};
  }
}

void PlayRoomResultNodes::UpdateResult(InnerHitResult result, int combo) {
  if (result == InnerHitResult::None) return;
  const double shortening = RunningTime() - latestSetComboTs < kSoonAfter ? kSoonAfter : 0;
  latestSetComboTs = RunningTime();

  const JudgementLook look = LookOf(result);
  resultImage = I18N::Text(look.text);
  resultImage.SetColor(StyleColor(look.color));
  KillTweens(resultImage);
  resultImage.SetActive(true);
  resultImage.SetAlpha(1);
  const bool hit = result != InnerHitResult::Miss;
  resultImage.SetScale(hit ? 1.35f : 1);  // largest at the moment of the hit
  ScaleTo(resultImage, 0.94f, 0.08, Ease::OutCubic)
      .Next(ScaleTo(resultImage, 1, 0.07))
      .Hold(0.5)
      .Next(FadeTo(resultImage, 0, 0.4));
  resultImage.SetPosition({0, hit ? 0.f : 14.f});
  if (!hit) MoveYTo(resultImage, -14, 0.18, Ease::OutCubic);  // sinks, as the singer does

  if (!numberLayout.Active()) number.SetPosition({0, shortening > 0 ? 30.f : 0.f});  // a new combo rises
  numberLayout.SetActive(hit);
  KillTweens(number);
  KillTweens(comBoImage);
  if (!hit) return;
  number = std::to_string(combo);
  number.SetAlpha(1);
  comBoImage.SetAlpha(1);
  const bool row = IsRow(combo);
  const float full = 1 + 0.3f * std::min(combo, 100) / 100.f;
  number.SetScale(full * (row ? 1.7f : 1.22f));
  ScaleTo(number, full, row ? 0.32 : 0.12, Ease::OutCubic);
  if (row) Animator(ui("sparks")).Trigger("Light");
  MoveYTo(number, 60, 0.2 - shortening).Hold(0.5 + shortening).Next(FadeTo(number, 0, 0.4));
  FadeTo(comBoImage, 0, 0.4).After(0.7 + shortening);
  if (SoundManager::needVibrate()) Vibrate(20);
}

void PlayRoomTime::Created() {
  for (int i = 0; i < 3; ++i) milestones[i].SetAnchors({kMilestones[i], 0.5f}, {kMilestones[i], 0.5f});
  bar.SetAmount(0);

  HeadIconManager& icons = HeadIconManager::Instance();
  const UserModel* user = UserProfileManager::Instance().User();
  const std::optional<StageModel>& stage = Play::Latest->stage;
  const bool sings =
      !stage || stage->MetaModel.assetFlag & StageMetaModel::SupportCustomBF;  // else the song's own does
  const TexturePtr own = sings && user && user->BF ? icons.GetTextureByName(user->BF->Rid + "_iconO") : nullptr;
  startImage.SetTexture(own ? own : icons.GetTextureByName("BF_selfmade_iconO"));

  // Half of the players see the rival's head in place of stars.
  if (!stage || !UserProfileManager::Instance().MatchUserTs()) return;
  const TexturePtr dim = icons.OfStage(stage->MetaModel, "_iconG");
  lit_ = icons.OfStage(stage->MetaModel, "_iconO");
  if (!dim || !lit_) return void(lit_ = nullptr);
  for (const Image& milestone : milestones) {
    milestone.SetTexture(dim);
    milestone.SetColor({});
    milestone.SetSize({kHead, kHead});
  }
}

void PlayRoomTime::RefreshProgress(float progress) {
  if (progress <= progress_) return;
  const float before = std::exchange(progress_, progress);
  bar.SetAmount(std::min(progress, 1.f));
  for (int i = 0; i < 3; ++i) {
    if (before > kMilestones[i] || progress <= kMilestones[i]) continue;
    if (lit_) milestones[i].SetTexture(lit_);
    else milestones[i].SetColor(StyleColor("accent"));
  }
}

void PlayRoomHealth::RefreshHP(int hp, int maximum) {
  hpCountLabel = std::to_string(hp) + "/" + std::to_string(maximum);
  if (hp < hp_) {
    KillTweens(heart);
    heart.SetScale(1.35f);
    ScaleTo(heart, 1, 0.25).Unscaled();  // the last one stops the time
  }
  hp_ = hp;
}

}  // namespace game
