#include "stage/actor.h"

#include "content/play_room_bundles.h"
#include "net/app_config_manager.h"

namespace game {
namespace {

constexpr ConfigKey<float> kGhostTime{"ghost_duration", 20, 20, 0, 60};  // s: how long one is beaten
constexpr ConfigKey<float> kShielded{"buff_duration", 20, 20, 0, 60};    // s
constexpr Color kBeaten{0.7f, 0.64f, 0.86f};
constexpr double kFade = 0.2, kDuck = 0.2;  // s
constexpr float kDecorated = 0.6f;          // of its full size: so large is who stands in front of a team
constexpr float kHalf = 1.1f;               // of a singer's width
constexpr float kNeck = 1.2f;               // above the feet, of most

const SpareFiles kWins{"wins", [](PlayMode) { DeleteDirectory(AssetPathCenter::WinActionDirectory); }};

}  // namespace

Task<std::optional<RoleLook>> LoadLook(RoleModel role) {
  constexpr int kPlayed = 1;  // a win action that a battle shows
  const bool wins = role.WinAction && role.WinAction->Type == kPlayed;
  try {
    const auto own = LoadEffects(role.AnimationAsset, AssetPathCenter::DefaultDownloadAssetsDirectory);
    const auto winning =
        LoadEffects(wins ? role.WinAction->AnimationAsset : std::nullopt, AssetPathCenter::WinActionDirectory);
    RoleLook look{.role = role, .figure = co_await OwnRolesManager::Instance().LoadPrefabAsync(role, AniTypes::BF)};
    if (!look.figure.prefab) co_return std::nullopt;
    look.forms = {{Form::Giant, look.figure.giantPrefab},       {Form::Corrupt, look.figure.corruptPrefab},
                  {Form::Defend, look.figure.defendPrefab},     {Form::Apocalypse, look.figure.apocalypsePrefab},
                  {Form::Entering, look.figure.enteringPrefab}, {Form::Leaving, look.figure.leavingPrefab}};
    std::erase_if(look.forms, [](const auto& form) { return !form.second; });
    if (AppConfigManager::DecorEnable()) look.decors = co_await PlayRoomDecorAsset::LoadPrefabs(role);
    look.effects = co_await own;
    look.effects.merge(co_await winning);
    co_return look;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  co_return std::nullopt;
}

// --- where it stands ---

void Actor::Bring(std::shared_ptr<const BattleTeam> team, bool left) {
  team_ = std::move(team);
  left_ = left;
  side_ = left ? -1 : 1;
  shown_ = -1;
  body->tallest = RoleDecorContainer::kTallest;
  god_ = std::ranges::any_of(team_->entry, [](const auto& effect) { return effect && effect->god; });
  body->RefreshSkateboard(team_->rank, god_);
  ShowRole(0);
}

void Actor::Stand(Vec2 by, float scale, int order, double seconds) {
  body->order = order;
  body->UpdateOrder();
  const auto walk = [=, this, from = by_, before = scale_](float share) {
    by_ = Mix(from, by, share);
    scale_ = Mix(before, scale, share);
    Dress();
    Place();
  };
  walk_.Kill();
  if (seconds > 0) walk_ = StartTween(this, seconds, Ease::OutQuad, walk);
  else walk(1);
}

void Actor::Grow(float size) {
  size_ = size;
  Place();
}

float Actor::Largest() const { return (RoleDecorContainer::kCeiling - kAlone.y - by_.y) / (Height() * scale_); }

void Actor::Place() {
  const float size = std::min(size_, Largest()), scale = scale_ * size;
  const float inwards = kHalf * scale_ * std::max(size - 1, 0.f);
  const Vec2 feet = by_ + kAlone - Vec2{inwards, 0}, own = kAlone * scale;
  object.SetScale(scale);
  object.SetPosition({feet.x * side_ - (left_ ? -own.x : own.x), feet.y - own.y});
}

void Actor::Cross(bool left, double seconds) {
  crossing_.Kill();
  crossing_ = StartTween(this, seconds, Ease::InOutQuad, [=, this, from = side_](float share) {
    side_ = Mix(from, left ? -1.f : 1.f, share);
    if (share >= 0.5f) Face(left);
    Place();
  });
}

void Actor::Face(bool left) {
  left_ = left;
  body->SetRoleMirror(left != drawn_left_);
  body->SetDecorMirror(left);
}

Vec2 Actor::Feet() const { return object.ToWorld() * Vec2{left_ ? -kAlone.x : kAlone.x, kAlone.y}; }

Vec2 Actor::Top() const { return Feet() + Vec2{0, Height() * object.Scale().y}; }

// --- who it is ---

void Actor::ShowRole(int index) {
  if (!team_ || index < 0 || size_t(index) >= team_->roles.size() || index == shown_) return;
  shown_ = index;
  Dress();
}

const RoleLook& Actor::Look() const {
  static const RoleLook nobody;
  return team_ && shown_ >= 0 ? team_->roles[size_t(shown_)] : nobody;
}

bool Actor::Shows(Form form) const {
  const auto& forms = Look().forms;
  return forms.contains(form) && forms.at(form) == worn_.first;
}

void Actor::Dress() {
  const RoleLook& look = Look();
  TemplatePtr prefab = look.figure.prefab;
  for (const auto& [form, other] : look.forms)  // the highest one last
    if (std::ranges::count(forms_, form, [](const auto& taken) { return taken.second; })) prefab = other;
  const std::pair wears{prefab, scale_ >= kDecorated && !god_};
  const auto before = std::exchange(worn_, wears);
  if (before == wears) return;
  if (before.first != prefab) {
    drawn_left_ = body->UpdateRoleFromPrefab(prefab, true).Position().x < 0;
  } else {  // he only puts on what he wears, or takes it off
    body->ClearDecors();
    body->ResizeIfNeed();
  }
  if (look.decors && wears.second)
    for (const auto& [location, decor] : look.decors->DecorPrefabs)
      body->UpdateDecorFromPrefabWithAnchors(location, decor.prefab, decor.info);
  Face(left_);
  body->UpdateOrder();
  body->SetFlying(true);
  height_ = std::max(body->Height(), 0.01f);
  {
    const Scope bare = body->TakeOffDecors();
    bare_height_ = std::max(body->Height(), 0.01f);
  }
  const Object head = body->GetRolePart()->ContentGameObject.FindBelow("head");
  neck_ = head ? (object.ToWorld().Inverse() * head.WorldPosition()).y - kAlone.y : kNeck;
  Place();
}

Scope Actor::Take(Form form) {
  const int number = ++taken_;
  forms_[number] = form;
  Dress();
  return Scope([self = Ref(this), number] {
    if (!self) return;
    self->forms_.erase(number);
    self->Dress();
  });
}

Task<> Actor::Change(std::function<void()> how) { return Changes(this, std::move(how)); }

Task<> Actor::Changes(Ref<Actor> self, std::function<void()> how) {
  constexpr float kFlat = 0.1f;
  const Object part = self->body->GetRolePart()->object;
  const auto stretch = [part](float height) {  // about the feet
    part.SetScale({part.Scale().x, height});
    part.SetPosition({part.Position().x, kAlone.y * (1 - height)});
  };
  const Scope upright([=] { stretch(1); });
  const auto to = [&](float from, float height) {
    return StartTween(self.Get(), kDuck, Ease::InOutQuad, [=](float share) { stretch(Mix(from, height, share)); });
  };
  co_await to(1, kFlat);
  how();
  co_await to(kFlat, 1);
}

// --- what is done to it ---

Scope Actor::Shield(StageEffectPtr look) {
  const int number = ++taken_;
  shields_[number].look = look ? std::make_unique<Acting>(*body, *look, Acting::How{.left = left_}) : nullptr;
  return Scope([self = Ref(this), number] {
    if (self) self->shields_.erase(number);
  });
}

Task<> Actor::Defend(StageEffectPtr effect) { return Defends(this, std::move(effect)); }
Task<> Actor::Perform(StageEffectPtr effect) { return Performs(this, std::move(effect)); }
Task<> Actor::Suffer(StageEffectPtr effect, float beaten) { return Suffers(this, std::move(effect), beaten); }
float Actor::GhostTime() { return kGhostTime(); }

Task<> Actor::Defends(Ref<Actor> self, StageEffectPtr effect) {
  if (!self) co_return;
  self->acted();
  self->Recover();
  const Scope shield = self->Shield(effect);
  const double end = RunningTime() + kShielded();
  self->shields_.rbegin()->second.spell = {true, effect ? effect->icon : nullptr, kShielded()};
  Scope form;
  if (self->Look().forms.contains(Form::Defend)) co_await self->Change([&] { form = self->Take(Form::Defend); });
  co_await Until([=] { return RunningTime() >= end; });
}

Task<> Actor::Performs(Ref<Actor> self, StageEffectPtr effect) {
  if (!self || !effect) co_return;
  self->acted();
  const Acting acting(*self->body, *effect, {.moves = effect->attacker, .left = self->left_, .attacks = true});
  co_await Delay(double(effect->ms));
}

Task<> Actor::Suffers(Ref<Actor> self, StageEffectPtr effect, float beaten) {
  if (!self || !effect) co_return;
  self->Recover();
  const int blow = self->blows_;
  const auto lasts = [=] { return self && self->blows_ == blow; };
  const Scope broken_off([=] {
    if (lasts() && !self->beaten_) self->Recover();
  });
  const bool shielded = !self->shields_.empty();
  self->blow_.emplace(
      *self->body, *effect,
      Acting::How{.moves = shielded ? nullptr : effect->victim,
                  .left = self->left_,
                  .lower = effect->keep ? std::max(kNeck - self->neck_, 0.f) : 0});  // it stays on his head
  co_await Until([=, end = RunningTime() + double(effect->ms) / 1000] { return !lasts() || RunningTime() >= end; });
  if (!lasts() || !self->shields_.empty()) co_return;
  if (!effect->keep) self->blow_->object.Destroy();
  self->beaten_ = true;
  self->Tint({kBeaten});
  self->daze_ = {false, effect->icon, beaten};
  self->Invoke("Recover", beaten, [=] { self->Recover(); });
}

void Actor::Recover() {
  ++blows_;
  blow_.reset();
  CancelInvoke("Recover");
  if (std::exchange(beaten_, false)) Tint({});
}

const Spell* Actor::Under() const {
  if (beaten_) return &daze_;
  const auto timed = std::ranges::find_if(shields_, [](const auto& shield) { return shield.second.spell.has_value(); });
  return timed == shields_.end() ? nullptr : &*timed->second.spell;
}

void Actor::Tint(Tone tone) {
  tint_.Kill();
  tint_ = TintTo(object, tone, kFade);
}

// --- what it does ---

void Actor::Sing(GameDetailKeyType lane, bool success) {
  if (auto* singer = body->GetRoleAnimator<SingerAnimator>()) singer->Sing(int(lane), success);
}

void Actor::SetBeat(double bpm) { beat_.Set(bpm, IdleBeat::kLively); }

void Actor::Frame() {
  if (!beat_.Reached(FrameTime())) return;
  if (auto* singer = body->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
  body->PlayDecorsIdleIfNeed();
  for (const auto& [number, shield] : shields_)
    if (shield.look) IdleOnBeat(Animator(MovingPart(shield.look->object)));
}

}  // namespace game
