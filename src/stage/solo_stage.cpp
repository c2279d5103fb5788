#include "stage/solo_stage.h"

#include "content/play_room_bundles.h"
#include "foundation/hooks.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"
#include "playroom/play_load.h"
#include "roles/wardrobe.h"
#include "shell/beginner_guider_helper.h"
#include "shell/user_profile_manager.h"
#include "stage/play_room_decor_asset.h"

namespace game {
using namespace platform;

namespace {

enum Layer { Partner = 2, Singer = 3, Extra = 4 };  // where a template does not say it

Object Stand(const TemplatePtr& figure, int layer) {
  const Object made = figure->Make();
  if (!made.node()->sorted) made.SetSorting(layer);
  return made;
}
template <class Animator>
Animator* Stand(const TemplatePtr& figure, int layer) {
  return figure ? MovingPart(Stand(figure, layer)).Add<Animator>() : nullptr;
}

SingerAnimator* StandIn(RoleDecorContainer& container, const TemplatePtr& figure) {
  container.UpdateRoleFromPrefab(figure, false);
  container.UpdateOrder();
  container.SetAccessoryActiveIfNeed(true);
  return container.GetRoleAnimator<SingerAnimator>();
}

void Remove(const Component* animator) {
  if (!animator) return;
  const Object moving = animator->object, frame = moving.Parent();
  (MovingPart(frame) == moving ? frame : moving).Destroy();
}

Task<> LoadStageBundle(StageMetaModel stage, std::shared_ptr<PlayAssets> assets) {
  const auto bundle = co_await SimpleAssetBundleManager::LoadStage(stage);
  assets->Of<Bundle>() = bundle;
  if (!bundle || !stage.GameConfig) co_return;
  SimpleAssetBundleManager::CleanBgVideo();
  const auto films = std::make_shared<StageFilms>();
  for (const std::string& name : stage.GameConfig->BgList)
    (*films)[name] = co_await SimpleAssetBundleManager::GetVideoPath(*bundle, name);
  assets->Of<StageFilms>() = films;
}
const PlayLoad kStageBundle(LoadStageBundle);

Task<> LoadDecors(StageMetaModel, std::shared_ptr<PlayAssets> assets) {
  DecorManager::Instance().CleanLoadedPrefabCache();
  co_await OnWorker([wanted = AssetCacheConfig::Now().CheckSpaceNum] {
    try {
      DecorManager::CleanAssetIfNeed(int(FreeSpaceMB()), wanted);
    } catch (const FileError&) {}  // the next play tries again
  });
  auto singer = OwnRolesManager::Instance().selectedRole->ConstructPreviewingBF();
  if (singer) singer = singer->Wearing(Wardrobe::Instance().Worn(Wardrobe::kOwn));
  assets->Of<PlayRoomDecorAsset>() = co_await PlayRoomDecorAsset::LoadPrefabs(singer);
}
const PlayLoad kDecors(LoadDecors, PlayLoad::Ornament);

const Install kInstalled([] { PlayStage::Make = [](const Play& play) { return std::make_unique<SoloStage>(play); }; });

}  // namespace

SoloStage::SoloStage(const Play& play)
    : assets_(play.assets),
      is_challenge_(play.mode == PlayMode::RoleChallenge),
      side_(play.Side()),
      assetFlag_(play.Meta().assetFlag),
      figures_(play.Meta(), *assets_),
      backdrop_(figures_.background) {
  bfContainer_->tallest = bossContainer_->tallest = RoleDecorContainer::kTallest;
  ShowBf(0);
  ShowGf(0);
  ShowBoss(0);
  for (const auto& group : figures_.others)  // empty groups close up; the song's own calls keep their places
    if (!group.empty()) others_.push_back(Stand<OtherAnimator>(group[0], Extra));
  const float bpm = assets_->chart.Bpm;
  gfBeat_.Set(bpm);
  for (IdleBeat* beat : {&bfBeat_, &bossBeat_, &otherBeat_}) beat->Set(bpm, IdleBeat::kCalm);
  PlaceCamera(*assets_);
}

// --- who stands there ---

void SoloStage::ShowBf(size_t index) {
  Remove(bf_.Get());
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const bool usable = own.roleObject && assetFlag_ & StageMetaModel::SupportCustomBF &&
                      !(own.IsDefaultBfUsing() && UserProfileManager::Instance().MatchUserTs());
  const TemplatePtr& of_stage = figures_.bf[index];
  if (is_challenge_) {
    const bool special = of_stage && of_stage->Name() != "BF_selfmade" && of_stage->Name() != "BF_Default";
    const auto roles = assets_->Of<ChallengeRoles>();
    TemplatePtr shown = roles ? roles->player : nullptr;
    if (special) shown = of_stage;
    if (usable) shown = own.roleObject;
    if (shown) return void(bf_ = StandIn(*bfContainer_, shown));
  }
  if (!usable) return void(bf_ = Stand<SingerAnimator>(of_stage, Singer));
  bf_ = StandIn(*bfContainer_, own.roleObject);
  if (const auto decors = assets_->Of<PlayRoomDecorAsset>())
    for (const auto& [location, decor] : decors->DecorPrefabs)
      bfContainer_->UpdateDecorFromPrefabWithAnchors(location, decor.prefab, decor.info);
  bfContainer_->SetDecorAnimEnabled(isPlaying_ && now_ > 0);
}

void SoloStage::ShowGf(size_t index) {
  Remove(gf_.Get());
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const bool usable = own.gfObject && assetFlag_ & StageMetaModel::SupportCustomGF &&
                      !(own.IsDefaultGfUsing() && UserProfileManager::Instance().MatchUserTs());
  gf_ = Stand<PartnerAnimator>(usable ? own.gfObject : figures_.gf[index], Partner);
}

void SoloStage::ShowBoss(size_t index) {
  Remove(boss_.Get());
  const TemplatePtr& of_stage = figures_.boss[index];
  if (is_challenge_) {
    const auto roles = assets_->Of<ChallengeRoles>();
    const bool special = of_stage && of_stage->Name() != "BOSS_selfmade";
    const TemplatePtr enemy = roles ? roles->enemy : nullptr;
    if (const TemplatePtr shown = special ? of_stage : enemy) {
      boss_ = StandIn(*bossContainer_, shown);
      return bossContainer_->SetRoleMirror(!special);  // the song's own rival is drawn for the left
    }
  }
  boss_ = Stand<SingerAnimator>(of_stage, Singer);
}

void SoloStage::ChangeStage(const BeatmapAmbientModel& event) {
  const auto change = [this](int index, int& current, size_t count, void (SoloStage::*show)(size_t)) {
    if (index < 0 || index == current || size_t(index) >= count) return;
    (this->*show)(size_t(index));
    current = index;
  };
  if (event.BfIndex >= 0 && event.GfIndex >= 0 && event.BossIndex >= 0) {
    change(event.BfIndex, bfCurrent_, figures_.bf.size(), &SoloStage::ShowBf);
    change(event.GfIndex, gfCurrent_, figures_.gf.size(), &SoloStage::ShowGf);
    change(event.BossIndex, bossCurrent_, figures_.boss.size(), &SoloStage::ShowBoss);
  }
  backdrop_.Show(event.BackgroundIndex);
  if (!event.OtherInts.empty()) TryInstantiateOthers(event.OtherInts);
}

void SoloStage::TryInstantiateOthers(const std::vector<int>& ids) {
  for (const auto& other : others_) Remove(other.Get());
  others_.clear();
  for (size_t k = 0; k < ids.size(); ++k) {
    const bool there = k < figures_.others.size() && ids[k] >= 0 && size_t(ids[k]) < figures_.others[k].size();
    others_.push_back(there ? Stand<OtherAnimator>(figures_.others[k][size_t(ids[k])], Extra) : nullptr);
  }
}

void SoloStage::SetPlaying(bool playing) {
  isPlaying_ = playing;
  bfContainer_->SetDecorAnimEnabled(playing);
  backdrop_.SetPlaying(playing);
}

// --- the beat ---

void SoloStage::UpdateAnimation(double now) {
  now_ = now;
  if (now <= 0 || !isPlaying_) return;
  const double passed = FrameTime();
  if (bfBeat_.Reached(passed) && bf_) {
    bf_->PlayIdleIfNeed();
    bfContainer_->PlayDecorsIdleIfNeed();
  }
  if (bossBeat_.Reached(passed) && boss_) boss_->PlayIdleIfNeed();
  if (gfBeat_.Reached(passed) && gf_) gf_->PlayIdleIfNeed();
  if (otherBeat_.Reached(passed))
    for (const auto& other : others_)
      if (other) other->PlayIdleIfNeed();

  sinceRepeat_ += passed;  // so a new hold moves it at once
  if (!rivalHold_) return;
  sinceHold_ += passed;
  if (sinceRepeat_ > 0.15) {
    Animate(*rivalHold_);
    sinceRepeat_ = 0;
  }
  if (sinceHold_ > rivalHold_->action->duration / 1000.0) rivalHold_ = nullptr;
}

// --- the notes ---

void SoloStage::RefreshWith(const Note& note) {
  if (!note.IsHold()) {
    if (note.IsCPUCell()) rivalHold_ = nullptr;
    holdLane_.reset();
    return Animate(note);
  }
  if (note.IsCPUCell()) {
    if (rivalHold_ != &note) sinceHold_ = 0;
    rivalHold_ = &note;
    return;
  }
  if (!touched) holdLane_.reset();
  if (!holdLane_) {
    holdLane_ = note.lane;
    holdResults_ = 0;
  }
  if (note.lane == *holdLane_ && holdResults_++ % 2 == 0) Animate(note);
}

void SoloStage::Animate(const Note& note) {
  using enum BeatmapAmbientModel::RoleAnimationType;
  const auto type = note.RoleAnimationType;
  const auto is = [&](auto... types) { return ((type == types) || ...); };
  const auto sing = [&](SingerAnimator* who, HitType own) {  // on a stage without sides both sing every note
    const bool sings = NotesOf(side_) == HitType::ALL || note.action->GetHitType() == own;
    if (who && sings) who->Sing(note.action->keyValue, !note.head.IsMiss());
  };
  if (is(Both, Right, RightMiddle, All)) sing(bf_.Get(), HitType::BF);
  if (is(Both, Left, LeftMiddle, All)) sing(boss_.Get(), HitType::BOSS);
  if (gf_) gf_->Answer(note);
  if (!note.OtherTypes) return;
  for (size_t k = 0; k < std::min(note.OtherTypes->size(), others_.size()); ++k)
    if ((*note.OtherTypes)[k] == 1 && others_[k]) others_[k]->SetAnimatorInfo(note);
}

}  // namespace game
