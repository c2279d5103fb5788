/*
 * Loads the character and what stands around it, and puts their templates into the container's
 * tree. LoadRole and LoadDecor return early if the part already holds what is asked for; otherwise
 * they store the request and start the shared Load, which fetches through LoadContent, retries on
 * failure, replaces the content and reports through OnLoadFinish. A stop token and a running
 * number keep an outdated load from touching newer content. Decorations wait until the character's
 * content is valid, because they are placed relative to it.
 */
#include "stage/role_parts.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/sounds.h"
#include "roles/own_roles_manager.h"
#include "stage/decor_manager.h"
#include "stage/role_animators.h"
#include "stage/role_decor_container.h"

namespace game {

// --- what all have in common ---

// A short load shows none.
void RoleDecorBasePart::ShowIndicator(bool show) {
  // Load asks for the indicator before every attempt; returning here lets the first fade run on
  // instead of starting its wait again.
  if (indicator_.Active() == show) return;
  if (!indicator_) indicator_ = MakeLayout("FigureLoading", object);
  indicator_.SetActive(show);
  indicator_.SetPosition(Middle());
  indicator_.SetAlpha(0);
  // A fade left from an earlier showing would go on changing the alpha that was just set to 0.
  KillTweens(indicator_);
  if (show) FadeTo(indicator_, 1, 0.2).After(0.4);
}

void RoleDecorBasePart::CancelLoad() {
  ShowIndicator(false);
  // A stop is possible only while a load runs, as Load puts a source without state here when it is
  // done. Finished content therefore stays held, while a load that is broken off can be asked for
  // again.
  if (loading_.stop_possible()) holds_ = false;
  loading_.request_stop();
  loading_ = std::stop_source(std::nostopstate);
}

void RoleDecorBasePart::ClearContent() {
  holds_ = false;
  ContentGameObject = {};
  // Belongs to the content that is destroyed below, so it must not outlive it.
  roleAnimator_ = nullptr;
  contentContainer.DestroyChildren();
}

Object RoleDecorBasePart::ReplaceContentFromPrefab(const TemplatePtr& prefab) {
  ClearContent();
  if (!prefab) return {};
  ContentGameObject = prefab->Make(contentContainer);
  // A template that brings its own sorting keeps it; the others get the default of
  // ContentSpriteOrder, 3.
  if (!ContentGameObject.node()->sorted) ContentGameObject.SetSorting(ContentSpriteOrder());
  return ContentGameObject;
}

Task<> RoleDecorBasePart::Load(bool something) {
  if (!IgnoreCancel) CancelLoad();
  ClearContent();
  // With IgnoreCancel the earlier load isn't stopped and runs to its end; this number is how it
  // notices that a newer one has taken its place.
  const int load = ++latest_;
  // Set already while loading, after ClearContent has dropped it, so that a repeated request for
  // the same thing doesn't start a second load.
  holds_ = true;
  if (!something) {
    ShowIndicator(false);
    container_.ResizeIfNeed();
    co_return;
  }
  loading_ = std::stop_source();
  const std::stop_token stop = loading_.get_token();
  TemplatePtr loaded;
  // Tries until it succeeds or is overtaken, waiting 100 after the first failure, 200 after the
  // second and no more than 500 from the fifth on.
  for (int failures = 0;; co_await Delay(std::min(100 * failures, 500), stop)) {
    ShowIndicator(true);
    try {
      loaded = co_await LoadContent(stop);
      break;
    } catch (const std::exception&) {
      // A failure of a stopped or overtaken load is neither reported nor tried again.
      if (stop.stop_requested() || load != latest_) co_return;
      if (++failures == 1) ReportError(std::current_exception());  // the player only sees it turning
    }
  }
  // Checked again after success too: an old result that arrives late would otherwise replace newer
  // content.
  if (stop.stop_requested() || load != latest_) co_return;
  loading_ = std::stop_source(std::nostopstate);
  ShowIndicator(false);
  if (ReplaceContentFromPrefab(loaded)) Place();
  // ReplaceContentFromPrefab clears the flag through ClearContent, so it has to be set once more.
  holds_ = true;
  OnLoadFinish();
}

Animator RoleDecorBasePart::ContentAnimator() const {
  const Object pivot = FindAnimationPivotTransform();
  return pivot.Get<AnimatorPart>() ? Animator(pivot) : Animator();
}

int RoleDecorBasePart::ContentSpriteOrder() const {
  constexpr int kDefault = 3;
  return ContentGameObject && ContentGameObject.node()->sorted ? ContentGameObject.Order() : kDefault;
}

Rect RoleDecorBasePart::GetSpriteBounds() const {
  Rect all;
  const auto visit = [&](auto& self, const Node* node) -> void {
    if (!node || !node->active || node->name == "glow") return;  // light has no edge
    if (const Graphic* graphic = node->graphic) {
      const Rect one = graphic->WorldBounds();
      // The first graphic is taken whole. Joined with the empty rectangle at the origin, one that
      // reaches from x 5 to 6 would count as reaching from 0 to 6.
      if (all.w <= 0) all = one;
      const float x = std::min(all.x, one.x), y = std::min(all.y, one.y);
      all = {x, y, std::max(all.Right(), one.Right()) - x, std::max(all.Top(), one.Top()) - y};
    }
    for (const Node* child : node->children) self(self, child);
  };
  visit(visit, ContentGameObject.node());
  return all;
}

// --- the character ---

Vec2 RoleDecorRolePart::Middle() const {
  return type_ == AniTypes::Gf ? Vec2{0, 2.5f} : Vec2{1.6f, 1.8f};  // where templates stand
}

void RoleDecorRolePart::LoadRole(std::optional<RoleModel> role, AniTypes type) {
  const auto key = [](const auto& of) { return of ? std::optional(of->CacheKey()) : std::nullopt; };
  // Two requests for nobody count as equal as well, since both keys are then empty.
  if (Holds() && key(role) == key(role_)) return;
  StopDeathAnimIfNeed();
  role_ = std::move(role);
  type_ = type;
  Load(role_.has_value());
}

Task<TemplatePtr> RoleDecorRolePart::LoadContent(std::stop_token stop) {
  const OwnRoleAssetsModel look = co_await OwnRolesManager::Instance().LoadPrefabAsync(role_, type_, false, stop);
  deathAudio_.SetClip(look.deathSound);
  co_return look.prefab;
}

void RoleDecorRolePart::OnLoadFinish() {
  // Also when nothing was loaded, because the container's size may have depended on what was there
  // before.
  container_.ResizeIfNeed();
  if (!IsContentValid()) return;
  container_.UpdateOrder();
  // The task is kept so that StopDeathAnimIfNeed can cancel it during its wait.
  if (type_ == AniTypes::Death) deathStart_ = PlayDeathSound();
  if (container_.LoadRoleFinishEvent) container_.LoadRoleFinishEvent(container_, *role_, ContentGameObject);
}

Task<> RoleDecorRolePart::PlayDeathSound() {
  SEPlayer::Instance().StopPlay();
  if (!SoundManager::IsEnableForType(SettingItem::Effect)) co_return;
  co_await Delay(700);
  if (!object.ActiveInTree()) co_return;  // it begins when the character is shown
  deathAudio_.SetGroup(GroupName(MixerGroupType::SFX));
  deathAudio_.SetLoop(true);
  deathAudio_.Play();
}

void RoleDecorRolePart::StopDeathAnimIfNeed() {
  // Stopping the sound alone isn't enough: during the wait in PlayDeathSound nothing plays yet,
  // and the task would start it afterwards.
  deathStart_.Cancel();
  deathAudio_.Stop();
}

// --- what stands around it ---

namespace {

bool IsSameDecor(const std::optional<RoleDecorModel>& a, const std::optional<RoleDecorModel>& b) {
  // If one is missing or the types differ, they are the same only when both are missing. Where the
  // type isn't a valid decoration type, the type alone decides and no ID is compared.
  if (!a || !b || a->Type != b->Type) return !a && !b;
  return !a->IsValidRoleDecorType() || a->UniqueID() == b->UniqueID();
}

Vec2 FindDecorAnchor(const RoleDecorModel& decor, DecorLocation location) {
  std::vector<DecorLocationInfo> places;
  if (decor.Type == RoleDecorType::Decor && decor.Decor) places = decor.Decor->Locations;
  if (decor.Type == RoleDecorType::GF && decor.Role && decor.Role->AsDecorInfo)
    places = decor.Role->AsDecorInfo->locations;
  const auto found = std::ranges::find(places, location, &DecorLocationInfo::Location);
  // Without an entry for this location the decoration adds no offset of its own.
  return found == places.end() ? Vec2() : found->anchor;
}

// A partner without a look of his own for this is drawn for the middle of the stage, and would hide the singer.
constexpr float kBeside = 0.6f;
bool IsTooLarge(const std::optional<RoleDecorModel>& decor) {
  if (!decor || decor->Type != RoleDecorType::GF || !decor->Role) return false;
  const auto& as_decor = decor->Role->AsDecorInfo;
  // Too large means no record as a decoration, no animation in it, or the very animation that is
  // used on the stage.
  return !as_decor || !as_decor->Animation.Exists() || as_decor->Animation == decor->Role->AnimationAsset;
}

}  // namespace

void RoleDecorDecorPart::LoadDecor(std::optional<RoleDecorModel> decor, Vec2 role_anchor) {
  if (Holds() && IsSameDecor(CurrentDecor, decor)) return;
  CurrentDecor = std::move(decor);
  roleAnchor_ = role_anchor;
  Load(CurrentDecor.has_value());
}

void RoleDecorDecorPart::ClearDecor() {
  // This stop keeps a running load from bringing its content back, as the load number isn't raised
  // here.
  CancelLoad();
  CurrentDecor.reset();
  roleAnchor_ = {};
  ClearContent();
}

Task<TemplatePtr> RoleDecorDecorPart::LoadContent(std::stop_token stop) {
  // A copy, because CurrentDecor may be replaced or reset while this waits.
  const RoleDecorModel decor = *CurrentDecor;
  TemplatePtr prefab;
  if (decor.Type == RoleDecorType::Decor && decor.Decor)
    prefab = co_await DecorManager::Instance().LoadPrefabAsync(*decor.Decor, stop);
  else if (decor.Type == RoleDecorType::GF && decor.Role)
    prefab = co_await OwnRolesManager::Instance().LoadGFDecorPrefabAsync(*decor.Role, stop);
  else co_return nullptr;
  // Throwing makes Load try again, whereas the nullptr above ends the load with no content.
  if (!prefab) throw NoResponseException("a decoration without its template");
  // Never there before the character.
  co_await Until([this] { return container_.GetRolePart()->IsContentValid(); }, stop);
  co_return prefab;
}

Object RoleDecorDecorPart::ReplaceContentFromPrefab(const TemplatePtr& prefab) {
  constexpr int kBefore = 4;  // the character is 3
  const Object made = RoleDecorBasePart::ReplaceContentFromPrefab(prefab);
  // Overrides even a sorting of the template's own, which the base class would have kept.
  made.SetSorting(kBefore);
  if (IsTooLarge(CurrentDecor)) made.SetScale(made.Scale() * kBeside);
  return made;
}

void RoleDecorDecorPart::UpdateLocalPosition(Vec2 role_anchor) { ContentGameObject.SetPosition(PlaceFor(role_anchor)); }

// Adds the character's position, the anchor given by the role and the decoration's own anchor.
// While the character loads, kFeet stands in for it: {1.6, 0.6} with anchors {0.5, 1} and {0, 0.2}
// gives {2.1, 1.8}.
Vec2 RoleDecorDecorPart::PlaceFor(Vec2 role_anchor) const {
  const Vec2 own = CurrentDecor ? FindDecorAnchor(*CurrentDecor, decorLocation) : Vec2();
  const Object singer = container_.GetRolePart()->FindAnimationPivotTransform();  // none while he loads
  return (singer ? singer.Position() : RoleDecorContainer::kFeet) + role_anchor + own;
}

Vec2 RoleDecorDecorPart::Middle() const { return PlaceFor(roleAnchor_) + Vec2{0, 0.3f}; }

void RoleDecorDecorPart::OnLoadFinish() {
  container_.ResizeIfNeed();
  if (IsContentValid() && container_.LoadDecorFinishEvent)
    container_.LoadDecorFinishEvent(container_, decorLocation, *CurrentDecor, ContentGameObject);
}

void RoleDecorDecorPart::PlayIdleIfNeed() {
  if (CurrentDecor && CurrentDecor->Type == RoleDecorType::GF) {
    // A partner idles through its own animator component; other decorations have their content's
    // animator idle on the beat.
    if (auto* partner = GetRoleAnimator<PartnerAnimator>()) partner->PlayIdleIfNeed();
  } else {
    IdleOnBeat(ContentAnimator());
  }
}

}  // namespace game
