#include "stage/figure.h"

#include "roles/own_roles_manager.h"

namespace game {
namespace {

constexpr float kHeight = 2.95f;  // of the tallest, in units of the stage
constexpr double kPace = 120;     // beats a minute
const LayoutComponent<Figure> kFigure("Figure");

}  // namespace

Figure::Figure() {
  object.SetSorting(0);  // no part of it lies above what follows
  body_->object.SetAnchors({0.5f, 0}, {0.5f, 0});
  body_->LoadRoleFinishEvent = [this](auto&, auto&, Object) { Fit(); };
  body_->tallest = kHeight;
  beat_.Set(kPace);
}

void Figure::Fit() {
  const float size = object.Size().y / kHeight;
  body_->object.SetScale(size);
  const Object made = body_->GetRolePart()->ContentGameObject;
  const Vec2 loads = kind_ == RoleType::Gf ? Vec2{0, RoleDecorContainer::kFeet.y} : RoleDecorContainer::kFeet;
  body_->object.SetPosition((made ? made.Position() : loads) * -size);  // from where the stage needs it
}

void Figure::Show(const std::optional<RoleModel>& role) {
  const std::string wanted = role ? role->ConvertBFToPostInfo().Text() : "";
  if (std::exchange(shown_, wanted) == wanted) return;
  loading_.Cancel();
  kind_ = role ? role->GetRoleType() : RoleType::Bf;
  if (kind_ == RoleType::Revive) loading_ = ShowRevive(*role);
  else if (kind_ == RoleType::Gf) body_->LoadRoleWithDecor(role, {}, AniTypes::Gf);
  else body_->LoadRoleWithDecor(role);
}

Task<> Figure::ShowRevive(RoleModel role) {  // without its last sound
  body_->UpdateRoleFromPrefab(nullptr, true);
  const auto look = co_await OwnRolesManager::Instance().TryLoadPrefabAsync(role, AniTypes::Death);
  body_->UpdateRoleFromPrefab(look.prefab, true);
  Fit();
}

void Figure::Frame() {
  if (std::exchange(height_, object.Size().y) != object.Size().y) Fit();
  if (act == Act::Still || !beat_.Reached(FrameTime())) return;
  auto* singer = kind_ == RoleType::Bf ? body_->GetRoleAnimator<SingerAnimator>() : nullptr;
  auto* partner = kind_ == RoleType::Gf ? body_->GetRoleAnimator<PartnerAnimator>() : nullptr;
  if (singer && act == Act::Idle) singer->PlayIdleIfNeed();
  if (singer && act == Act::Cheer) {  // upwards at every second beat
    cheers_ = !cheers_;
    if (cheers_) singer->Sing(2, true);
    else singer->PlayIdleIfNeed();
  }
  if (singer && act == Act::Fail) singer->Sing(1, false);
  if (partner) partner->PlayIdleIfNeed();
  body_->PlayDecorsIdleIfNeed();
}

}  // namespace game
