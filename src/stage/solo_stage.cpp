#include "stage/solo_stage.h"

#include "content/play_room_bundles.h"
#include "roles/own_roles_manager.h"
#include "net/app_config_manager.h"
#include "platform/data/files.h"
#include "playroom/camera.h"
#include "playroom/play_load.h"
#include "shell/beginner_guider_helper.h"
#include "shell/user_profile_manager.h"
#include "songs/play_room_center.h"
#include "stage/play_room_decor_asset.h"

namespace game {
using namespace platform;

namespace {

enum Layer { Background = -10, Partner = 2, Singer = 3, Extra = 4 };  // where a template does not say it

Object Stand(const TemplatePtr& figure, int layer) {
  const Object made = figure->Make();
  if (!made.node()->sorted) made.SetSorting(layer);
  return made;
}
template <class Animator>
Animator* Stand(const TemplatePtr& figure, int layer) {
  return figure ? MovingPart(Stand(figure, layer)).Add<Animator>() : nullptr;
}

template <class T>
T* StandIn(RoleDecorContainer& container, const TemplatePtr& figure) {
  container.UpdateRoleFromPrefab(figure, false);
  container.UpdateSpriteGroupOrder();
  container.SetAccessoryActiveIfNeed(true);
  return container.GetRoleAnimator<T>();
}

void Remove(const Component* animator) {
  if (!animator) return;
  const Object moving = animator->object, frame = moving.Parent();
  (MovingPart(frame) == moving ? frame : moving).Destroy();
}

struct Names {
  std::vector<std::string> bf, gf, boss, bg;
};
Names TutorialNames() {
  if (UserProfileManager::Instance().MatchUserTs())
    return {{"bf_tutorial"}, {"gf_tutorial"}, {"NoAnimation"}, {"bg_stage"}};
  return {{"BF_Default"}, {"NoAnimation"}, {"Boss_Tutorial"}, {"NoAnimation"}};
}

// The places that a stage's bundle gives the camera.
struct ConfigurationObj {
  struct Place {
    double x = 0, y = 0;
    void Json(JsonFields& f) { f("x", x), f("y", y); }
  };
  std::vector<Place> cameraPosition{{0, 0}, {-1, 0}, {1, -0.5}};
  std::vector<float> cameraOrthoSize{5, 5, 5};
  void Json(JsonFields& f) { f("cameraPosition", cameraPosition), f("cameraOrthoSize", cameraOrthoSize); }
};

void PlaceCamera(GameCameraPresenter& camera) {
  const auto bundle = PlayRoomCenter::Instance().Asset<Bundle>();
  const auto text = bundle ? bundle->Take("New Configuration Obj.json") : std::nullopt;
  if (!text) return;
  const auto stage = ParseJson<ConfigurationObj>(*text);
  GameCameraPresenter::Config config{.cameraOrthoSize = stage.cameraOrthoSize};
  for (const auto& [x, y] : stage.cameraPosition) config.cameraPosition.push_back({float(x), float(y)});
  camera.InitCameraByConfig(std::move(config));
}

Task<> LoadStageBundle(StageMetaModel stage) {
  PlayRoomCenter::Instance().Asset<Bundle>() = co_await SimpleAssetBundleManager::LoadStage(std::move(stage));
}
const PlayLoad kStageBundle(LoadStageBundle);

Task<> LoadDecors(StageMetaModel) {
  DecorManager::Instance().CleanLoadedPrefabCache();
  co_await OnWorker([wanted = AssetCacheConfig::Now().CheckSpaceNum] {
    try {
      DecorManager::CleanAssetIfNeed(int(FreeSpaceMB()), wanted);
    } catch (const FileError&) {}  // the next play tries again
  });
  const UserModel* user = UserProfileManager::Instance().User();
  PlayRoomCenter::Instance().Asset<PlayRoomDecorAsset>() =
      co_await PlayRoomDecorAsset::LoadPrefabs(user ? user->BF : std::nullopt);
}
const PlayLoad kDecors(LoadDecors);

const bool kInstalled = [] {
  PlayStage::Make = [] { return std::make_unique<GameRoleAnimationPresenter>(); };
  return true;
}();

}  // namespace

GameRoleAnimationPresenter::GameRoleAnimationPresenter()
    : is_challenge_(PlayRoomCenter::Instance().CurrentPlayMode == PlayMode::RoleChallenge) {
  FindTemplates();
  ShowBf(0);
  ShowGf(0);
  ShowBoss(0);
  ShowBg(0);
  for (const auto& group : prefabs_.OtherPrefabsList)  // empty groups close up; the song's own calls keep their places
    if (!group.empty()) others_.push_back(Stand<OtherAnimator>(group[0], Extra));
  const auto& resources = PlayRoomCenter::Instance().Resources;
  if (resources) SetBpm(resources->beatmapModel.Bpm);
  if (auto* camera = FindAny<GameCameraPresenter>()) Guarded([&] { PlaceCamera(*camera); });
}

void GameRoleAnimationPresenter::FindTemplates() {
  const auto stage = PlayRoomCenter::Instance().CurrentPlayingStageModel();
  const StageMetaModel meta = stage ? stage->MetaModel : StageMetaModel();
  const bool tutorial = !AppConfigManager::SHMS() && meta.Sid == BeginnerGuiderHelper::SID;
  assetFlag_ = meta.assetFlag;
  const GameConfigure config = meta.GameConfig.value_or(GameConfigure());
  Names names = tutorial ? TutorialNames() : Names{config.BfList, config.GfList, config.BossList, config.BgList};

  using enum PrefabsList::RoleType;
  const auto find = [&](const std::vector<std::string>& list, const char* none, PrefabsList::RoleType type) {
    for (const std::string& name : list) prefabs_.SavePrefab(name, type);
    if (list.empty()) prefabs_.SavePrefab(none, type);
  };
  find(names.bf, "BF_selfmade", Lead);
  find(names.gf, "NoAnimation", Partner);
  find(names.boss, "BOSS_selfmade", Boss);
  find(names.bg, "NoAnimation", BackGround);
  if (!tutorial) prefabs_.SaveOthers(config.OtherList, config.GroupList);
}

// --- who stands there ---

void GameRoleAnimationPresenter::ShowBf(size_t index) {
  Remove(bf_.Get());
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const bool usable = own.roleObject && assetFlag_ & StageMetaModel::SupportCustomBF &&
                      !(own.IsDefaultBfUsing() && UserProfileManager::Instance().MatchUserTs());
  const TemplatePtr& of_stage = prefabs_.BfPrefabsList[index];
  if (is_challenge_) {
    const bool special = of_stage && of_stage->Name() != "BF_selfmade" && of_stage->Name() != "BF_Default";
    const auto roles = PlayRoomCenter::Instance().Asset<ChallengeRoles>();
    const TemplatePtr shown = usable ? own.roleObject : special ? of_stage : roles ? roles->player : nullptr;
    if (shown) return void(bf_ = StandIn<LeadAnimator>(*bfContainer_, shown));
  }
  if (!usable) return void(bf_ = Stand<LeadAnimator>(of_stage, Singer));
  bf_ = StandIn<LeadAnimator>(*bfContainer_, own.roleObject);
  if (const auto decors = PlayRoomCenter::Instance().Asset<PlayRoomDecorAsset>())
    for (const auto& [location, decor] : decors->DecorPrefabs)
      bfContainer_->UpdateDecorFromPrefabWithAnchors(location, decor.prefab, decor.info);
  bfContainer_->SetDecorAnimEnabled(isPlaying_ && PlayRoomCenter::Instance().PlayingTime() > 0);
}

void GameRoleAnimationPresenter::ShowGf(size_t index) {
  Remove(gf_.Get());
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const bool usable = own.gfObject && assetFlag_ & StageMetaModel::SupportCustomGF &&
                      !(own.IsDefaultGfUsing() && UserProfileManager::Instance().MatchUserTs());
  gf_ = Stand<PartnerAnimator>(usable ? own.gfObject : prefabs_.GfPrefabsList[index], Partner);
}

void GameRoleAnimationPresenter::ShowBoss(size_t index) {
  Remove(boss_.Get());
  const TemplatePtr& of_stage = prefabs_.BossPrefabsList[index];
  if (is_challenge_) {
    const auto roles = PlayRoomCenter::Instance().Asset<ChallengeRoles>();
    const bool special = of_stage && of_stage->Name() != "BOSS_selfmade";
    if (const TemplatePtr shown = special ? of_stage : roles ? roles->enemy : nullptr) {
      boss_ = StandIn<BossAnimator>(*bossContainer_, shown);
      return bossContainer_->SetRoleMirror(true);
    }
  }
  boss_ = Stand<BossAnimator>(of_stage, Singer);
}

void GameRoleAnimationPresenter::ShowBg(size_t index) {
  background_.Destroy();
  TemplatePtr shown = prefabs_.BgPrefabsList[index];
  if (!shown) shown = Template::Find("BG_default");
  if (shown) background_ = Stand(shown, Background);
}

void GameRoleAnimationPresenter::ChangeStage(const BeatmapAmbientModel& event) {
  const auto change = [this](int index, int& current, size_t count, void (GameRoleAnimationPresenter::*show)(size_t)) {
    if (index < 0 || index == current || size_t(index) >= count) return;
    (this->*show)(size_t(index));
    current = index;
  };
  if (event.BfIndex >= 0 && event.GfIndex >= 0 && event.BossIndex >= 0) {
    change(event.BfIndex, bfCurrent_, prefabs_.BfPrefabsList.size(), &GameRoleAnimationPresenter::ShowBf);
    change(event.GfIndex, gfCurrent_, prefabs_.GfPrefabsList.size(), &GameRoleAnimationPresenter::ShowGf);
    change(event.BossIndex, bossCurrent_, prefabs_.BossPrefabsList.size(), &GameRoleAnimationPresenter::ShowBoss);
  }
  change(event.BackgroundIndex, bgCurrent_, prefabs_.BgPrefabsList.size(), &GameRoleAnimationPresenter::ShowBg);
  if (!event.OtherInts.empty()) TryInstantiateOthers(event.OtherInts);
}

void GameRoleAnimationPresenter::TryInstantiateOthers(const std::vector<int>& ids) {
  for (const auto& other : others_) Remove(other.Get());
  others_.clear();
  for (size_t k = 0; k < ids.size(); ++k) {
    const bool there =
        k < prefabs_.OtherPrefabsList.size() && ids[k] >= 0 && size_t(ids[k]) < prefabs_.OtherPrefabsList[k].size();
    others_.push_back(there ? Stand<OtherAnimator>(prefabs_.OtherPrefabsList[k][size_t(ids[k])], Extra) : nullptr);
  }
}

void GameRoleAnimationPresenter::ChangePlaying(bool playing) {
  isPlaying_ = playing;
  bfContainer_->SetDecorAnimEnabled(playing);
}

// --- the beat ---

// The partner nods on every beat. The others take their time: no nod is followed by the next within 0.83 s when the
// song is fast.
void GameRoleAnimationPresenter::SetBpm(double bpm) {
  if (bpm <= 0) return;
  const double beat = 60 / bpm;
  const double calm = bpm <= 120 ? beat : beat * std::ceil(0.5 / 0.6 / beat - 1e-9);
  gfBeat_ = {beat, beat};
  bfBeat_ = bossBeat_ = otherBeat_ = {calm, calm};
}

bool GameRoleAnimationPresenter::Beat::Reached(double passed) {
  timer += passed;
  if (timer < period) return false;
  timer -= period;
  return true;
}

void GameRoleAnimationPresenter::UpdateAnimation(double now) {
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

void GameRoleAnimationPresenter::RefreshWith(const Note& note) {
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
  if (!PlayRoomCenter::isTouch) holdLane_.reset();
  if (!holdLane_) {
    holdLane_ = note.lane;
    holdResults_ = 0;
  }
  if (note.lane == *holdLane_ && holdResults_++ % 2 == 0) Animate(note);
}

void GameRoleAnimationPresenter::Animate(const Note& note) {
  using enum BeatmapAmbientModel::RoleAnimationType;
  const auto type = note.RoleAnimationType;
  const auto is = [&](auto... types) { return ((type == types) || ...); };
  if (bf_ && is(Both, Right, RightMiddle, All)) bf_->SetAnimatorInfo(note);
  if (boss_ && is(Both, Left, LeftMiddle, All)) boss_->SetAnimatorInfo(note);
  const bool middle = is(Middle, LeftMiddle, RightMiddle, All);
  if (gf_ && type != NoAction) gf_->useMove = middle;
  if (gf_ && middle) gf_->SetAnimatorInfo(note);
  if (!note.OtherTypes) return;
  for (size_t k = 0; k < std::min(note.OtherTypes->size(), others_.size()); ++k)
    if ((*note.OtherTypes)[k] == 1 && others_[k]) others_[k]->SetAnimatorInfo(note);
}

}  // namespace game
