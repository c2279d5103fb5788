#include "stage/role_decor_container.h"

#include <cmath>

#include "foundation/app_state.h"
#include "models/season.h"
#include "net/app_config_manager.h"

namespace game {

RoleDecorContainer::RoleDecorContainer() {
  for (const DecorLocation location : {DecorLocation::CenterTop, DecorLocation::LeftBottom, DecorLocation::RightBottom})
    decorParts_[location] = Object::Make("decor", decorsContainer_).Add<RoleDecorDecorPart>(*this, location);
  object.SetSorting(0);
}

// --- what it shows ---

RoleDecorDecorPart* RoleDecorContainer::GetDecorPart(DecorLocation location) const {
  const auto found = decorParts_.find(location);
  return found == decorParts_.end() ? nullptr : found->second;
}

void RoleDecorContainer::LoadRoleWithDecor(std::optional<RoleModel> role, const DecorDict& decors, AniTypes type,
                                           bool ignore_cancel) {
  const auto rid = [](const auto& of) { return of ? of->Rid : std::string(); };
  if (rid(currentRole_) != rid(role)) ClearDecors();
  currentRole_ = role;
  rolePart_->IgnoreCancel = ignore_cancel;
  rolePart_->LoadRole(role, type);
  if (!AppConfigManager::DecorEnable()) return ClearDecors();

  const auto places = role ? role->RoleLocationDecorInfoDict.value_or(RoleModel::DecorDict()) : RoleModel::DecorDict();
  for (const auto& [location, part] : decorParts_) {
    part->IgnoreCancel = ignore_cancel;
    const auto place = places.find(location);
    const auto decor = decors.find(location);
    if (place != places.end() && decor != decors.end() && decor->second.IsValidRoleDecorType())
      part->LoadDecor(decor->second, place->second.anchor);
    else part->LoadDecor({}, {});
  }
}

void RoleDecorContainer::LoadRoleWithDecor(std::optional<RoleModel> role) {
  DecorDict decors;
  if (role && role->RoleLocationDecorInfoDict)
    for (const auto& [location, place] : *role->RoleLocationDecorInfoDict)
      if (place.RoleDecor) decors[location] = *place.RoleDecor;
  LoadRoleWithDecor(std::move(role), decors);
}

Object RoleDecorContainer::UpdateRoleFromPrefab(const TemplatePtr& prefab, bool clean_decor) {
  if (clean_decor) ClearDecors();
  rolePart_->CancelLoad();
  const Object made = rolePart_->ReplaceContentFromPrefab(prefab);
  CheckSkateboard(made.Tag());
  ResizeIfNeed();
  return made;
}

void RoleDecorContainer::UpdateDecorFromPrefabWithAnchors(DecorLocation location, const TemplatePtr& prefab,
                                                          const std::optional<RoleLocationDecorInfo>& info) {
  RoleDecorDecorPart* part = GetDecorPart(location);
  if (!part || !AppConfigManager::DecorEnable()) return;
  part->CancelLoad();
  part->CurrentDecor = info ? info->RoleDecor : std::nullopt;
  part->ReplaceContentFromPrefab(prefab);
  part->UpdateLocalPosition(info ? info->anchor : Vec2());
  ResizeIfNeed();
}

void RoleDecorContainer::ClearDecors() {
  for (const auto& [location, part] : decorParts_) part->ClearDecor();
  ResetContentTransform();
}

// --- how it moves ---

void RoleDecorContainer::SetDecorAnimEnabled(bool enabled) {
  for (const auto& [location, part] : decorParts_) part->ContentAnimator().SetSpeed(enabled);
}

Scope RoleDecorContainer::TakeOffDecors() {
  ++bare_;
  decorsContainer_.SetActive(false);
  return Scope([self = Ref(this)] {
    if (self) self->decorsContainer_.SetActive(--self->bare_ == 0);
  });
}

void RoleDecorContainer::PlayDecorsIdleIfNeed() {
  for (const auto& [location, part] : decorParts_) part->PlayIdleIfNeed();
}

// --- where it is ---

void RoleDecorContainer::ResetContentTransform() {
  contentContainer_.SetPosition({});
  contentContainer_.SetScale(1);
}

float RoleDecorContainer::Height() const {
  rolePart_->PlayIdleAnim();
  const Rect role = rolePart_->GetSpriteBounds(), above = GetDecorPart(DecorLocation::CenterTop)->GetSpriteBounds();
  float height = role.h / std::abs(rolePart_->object.Scale().y);  // it may just be ducking
  if (decorsContainer_.Active() && above.h > 0) height = std::max(height, above.Top() - role.y);
  return height / std::abs(object.WorldScale().y);
}

// Towards its feet.
void RoleDecorContainer::ResizeIfNeed() {
  if (tallest <= 0) return;
  ResetContentTransform();
  if (!rolePart_->IsContentValid()) return;
  const float height = Height();
  if (height <= tallest) return;
  const Rect role = rolePart_->GetSpriteBounds();
  contentContainer_.SetScale(tallest / height);
  const Vec2 feet = object.ToWorld().Inverse() * Vec2{role.Center().x, role.y};
  contentContainer_.SetPosition(feet * (1 - tallest / height));
}

Vec2 RoleDecorContainer::GetVSInfoPosition(bool top) const {
  if (!rolePart_->IsContentValid()) return {};
  const Rect role = rolePart_->GetSpriteBounds();
  return {rolePart_->FindAnimationPivotTransform().WorldPosition().x, top ? role.Top() : role.y};
}

bool RoleDecorContainer::HaveValidTopDecor() const {
  const RoleDecorDecorPart* part = GetDecorPart(DecorLocation::CenterTop);
  return part->CurrentDecor && part->IsContentValid();
}

Vec2 RoleDecorContainer::GetTopDecorPosition() const {
  if (!HaveValidTopDecor()) return {};
  const Rect decor = GetDecorPart(DecorLocation::CenterTop)->GetSpriteBounds();
  return {decor.Center().x, decor.Top()};
}

// --- which way it looks ---

namespace {
void LookLeft(Object object, bool left) {
  const Vec2 scale = object.Scale();
  object.SetScale({left ? -std::abs(scale.x) : std::abs(scale.x), scale.y});
}
}  // namespace

void RoleDecorContainer::SetRoleMirror(bool mirror) {
  LookLeft(rolePart_->object, mirror);
  if (auto* boss = GetRoleAnimator<SingerAnimator>()) boss->SetHorizontalKeyRevers(mirror);
}

void RoleDecorContainer::SetDecorMirror(bool mirror) {
  for (const Object& turned : {decorsContainer_, vehicle_}) LookLeft(turned, mirror);
}

// --- what lies above it ---

void RoleDecorContainer::UpdateOrder(int forward) {
  object.SetSorting(order + forward + rolePart_->ContentSpriteOrder());
}

// --- the skateboard ---

static bool SkateboardSeason() {
  return AppState::Season && AppState::Season->Theme == VSSeasonModel::ThemeType::RunSeason;
}

void RoleDecorContainer::RefreshSkateboard(Ranks rank, bool is_god) {
  vehicle_.DestroyChildren();
  if (!SkateboardSeason() || is_god) return;
  const Object skateboard = MakeLayout("Skateboard", vehicle_), own = skateboard.FindBelow(std::to_string(int(rank)));
  if (!own) return skateboard.Destroy();
  skateboard.SetPosition(kFeet);
  own.SetActive(true);
  skateboard.Find(rank == Ranks::Vantarch ? "topEjector" : "ejector").SetActive(true);
}

void RoleDecorContainer::SetSpeedUpActive(bool active) const {
  for (const char* part : {"speedUp", "boost"}) vehicle_.FindBelow(part).SetActive(active);
}

// Who brings a vehicle of its own needs no board.
void RoleDecorContainer::CheckSkateboard(const std::string& tag) {
  const AppLocation app = AppState::App.Get();
  const bool battle = app == AppLocation::VSBossFight || app == AppLocation::GuildGodSlaying ||
                      app == AppLocation::TeamVS || AppState::Mode == PlayMode::MatchOffline ||
                      AppState::Mode == PlayMode::MatchOnline || AppState::Mode == PlayMode::PrivateRoom;
  const bool season = battle && SkateboardSeason();
  vehicle_.SetActive(season && tag != "ParkourFixed" && tag != "Parkour");
  SetFlying(season ? activeAccessory_ : true);
}

void RoleDecorContainer::SetFlying(bool flying) {
  activeAccessory_ = flying;
  const Object moving = GetRoleAnimator();
  if (moving.Tag() != "ParkourFixed" && moving.Tag() != "Parkour") return;
  for (const Object child : moving.Children())
    if (child.Name().find("accessory") != std::string::npos) child.SetActive(flying);
}

// --- its emoticon ---

Vec2 RoleDecorContainer::Head() const {
  const Vec2 head = GetVSInfoPosition(true);
  return {head.x, Bare() ? head.y : std::max(head.y, GetTopDecorPosition().y)};
}

// What a tall singer says hides no score, and isn't behind him.
void RoleDecorContainer::Say(const EmoticonInfoModel& emoticon, float aside) {
  constexpr float kTowardsMiddle = 0.75f, kBubble = 1.2f;
  constexpr int kInFront = 20;
  const Vec2 head = Head();
  const Vec2 place{head.x * kTowardsMiddle + aside, std::min(head.y, kCeiling - kBubble)};
  bubble_.SetPosition(object.ToWorld().Inverse() * place);
  bubble_.SetSorting(kInFront);
  LoadEmoticon(bubble_, emoticon, true);
}

}  // namespace game
