#include "stage/menu_stage.h"

#include "platform/tree/tween.h"
#include "roles/wardrobe.h"

namespace game {
using namespace platform;

namespace {

constexpr float kTallest = 3;  // of the singer, with what he wears: above him are buttons
constexpr float kHeight = 5.7f, kLeastWidth = 5.9f, kMostWidth = 9;  // of what shows of the stage, in its units

void Appear(Object loaded) {
  loaded.SetAlpha(0);
  FadeTo(loaded, 1, 0.2);
}

Object Replace(Object place, const TemplatePtr& figure) {
  place.DestroyChildren();
  return figure ? figure->Make(place) : Object();
}

const LayoutComponent<MenuStage> kMenuStage("MenuStage");

}  // namespace

void MenuStage::Created() {
  singer_->tallest = kTallest;
  for (RoleDecorContainer* role : {partner_, singer_}) {
    role->LoadRoleFinishEvent = [](auto&, auto&, Object loaded) { Appear(loaded); };
    role->LoadDecorFinishEvent = [](auto&, auto, auto&, Object loaded) { Appear(loaded); };
  }
}

void MenuStage::Show(const Cast& cast) {
  if (cast.background != cast_.background) Replace(place_, cast.background);
  if (cast.rival != cast_.rival) {
    const Object rival = Replace(rivalPlace_, cast.rival);
    rival_ = rival ? MovingPart(rival).Add<SingerAnimator>() : nullptr;
  }
  cast_ = cast;

  const OwnRolesManager& own = OwnRolesManager::Instance();
  if (cast.partner) partner_->UpdateRoleFromPrefab(cast.partner, true);
  else partner_->LoadRole(own.selectGf->Role, AniTypes::Gf);
  if (cast.singer) return void(singer_->UpdateRoleFromPrefab(cast.singer, true));
  singer_->LoadRoleWithDecor(own.selectedRole->ConstructPreviewingBF(), Wardrobe::Instance().Worn(Wardrobe::kOwn));
}

void MenuStage::Frame() {
  const Vec2 room = object.Parent().Size();
  object.SetScale(std::clamp(room.y / kHeight, room.x / kMostWidth, room.x / kLeastWidth));
  const AudioSource& music = SoundManager::Instance().*music_;
  const double seconds = music.Playing() ? music.Position() : RunningTime();
  const int beat = static_cast<int>(seconds * bpm_ / 60);
  if (std::exchange(beat_, beat) != beat) Nod();
}

void MenuStage::Nod() {
  if (auto* partner = partner_->GetRoleAnimator<PartnerAnimator>()) partner->PlayIdleIfNeed();
  if (auto* singer = singer_->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
  singer_->PlayDecorsIdleIfNeed();
  if (rival_) rival_->PlayIdleIfNeed();
}

}  // namespace game
