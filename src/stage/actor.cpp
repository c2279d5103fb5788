#include "stage/actor.h"

#include "stage/acting.h"

namespace game {

constexpr double kBeaten = 5000;                              // ms
constexpr float kDecorated = 0.5f;                            // of its full size
constexpr float kTowardsMiddle = 0.75f, kHighestWord = 2.5f;  // what a tall singer says hides no score

void Actor::Bring(std::shared_ptr<const BattleTeam> team, bool left) {
  team_ = std::move(team);
  left_ = left;
  shown_ = -1;
  ShowRole(0);
}

void Actor::Stand(Vec2 by, float scale, int order, double seconds) {
  const Vec2 at = by + kAlone * (1 - scale), mirrored{left_ ? -at.x : at.x, at.y};
  body->place_order = order;
  body->UpdateSpriteGroupOrder();
  if (seconds <= 0) {
    object.SetPosition(mirrored);
    object.SetScale(scale);
  } else {
    MoveTo(object, mirrored, seconds);
    ScaleTo(object, scale, seconds);
  }
  if (std::exchange(decorated_, scale >= kDecorated) != decorated_) Dress();
}

Vec2 Actor::Feet() const { return object.ToWorld() * Vec2{left_ ? -kAlone.x : kAlone.x, kAlone.y}; }

void Actor::ShowRole(int index) {
  if (!team_ || index < 0 || size_t(index) >= team_->roles.size() || index == shown_) return;
  shown_ = index;
  Dress();
}

void Actor::Dress() {
  const RoleLook& look = team_->roles[size_t(shown_)];
  const auto form = look.forms.find(forms_.empty() ? Form::Normal : forms_.back().second);
  const Object made = body->UpdateRoleFromPrefab(form == look.forms.end() ? look.figure.prefab : form->second, true);
  if (look.decors && decorated_)
    for (const auto& [location, decor] : look.decors->DecorPrefabs)
      body->UpdateDecorFromPrefabWithAnchors(location, decor.prefab, decor.info);
  body->SetRoleMirror(left_ != (made.Position().x < 0));  // some are drawn for the left side
  body->SetDecorMirror(left_);
  body->UpdateSpriteGroupOrder();
  body->SetFlying(true);
}

Scope Actor::Take(Form form) {
  const int number = next_form_++;
  forms_.emplace_back(number, form);
  Dress();
  return Scope([self = Ref(this), number] {
    if (!self) return;
    std::erase_if(self->forms_, [&](const auto& taken) { return taken.first == number; });
    self->Dress();
  });
}

Scope Actor::Shield() {
  ++shields_;
  return Scope([self = Ref(this)] {
    if (self) --self->shields_;
  });
}

Task<> Actor::Perform(StageEffectPtr effect) { return Play(std::move(effect), true); }

Task<> Actor::Suffer(StageEffectPtr effect) {
  Recover();
  blow_ = Play(std::move(effect), false);
  co_await Until([blow = blow_] { return blow.Ended(); });
}

Task<> Actor::Play(StageEffectPtr effect, bool attacks) {
  if (!effect) co_return;
  {
    const Acting acting(*body, *effect,
                        {.moves = attacks ? effect->attacker : effect->victim, .left = left_, .attacks = attacks});
    co_await Delay(double(effect->ms));
  }
  if (!attacks && shields_ == 0) suffering_ = StayBeaten();
}

Task<> Actor::StayBeaten() {
  beaten_ = true;
  object.SetTint({0.45f, 0.4f, 0.6f});
  const Scope well([self = Ref(this)] {
    if (!self) return;
    self->beaten_ = false;
    self->object.SetTint({});
  });
  co_await Delay(kBeaten);
}

void Actor::Recover() {
  blow_.Cancel();
  suffering_.Cancel();
}

void Actor::Sing(GameDetailKeyType lane, bool success) {
  if (auto* singer = body->GetRoleAnimator<SingerAnimator>()) singer->Sing(int(lane), success);
}

void Actor::Say(const EmoticonInfoModel& emoticon) {
  const Vec2 head = LabelPlace();
  body->RefreshEmojiPosition(object.ToWorld().Inverse() *
                             Vec2{head.x * kTowardsMiddle, std::min(head.y, kHighestWord)});
  body->ShowEmoji(emoticon, true);
}

void Actor::SetBeat(double bpm) { beat_.Set(bpm, IdleBeat::kCalm); }

void Actor::Frame() {
  if (!beat_.Reached(FrameTime())) return;
  if (auto* singer = body->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
  body->PlayDecorsIdleIfNeed();
}

Vec2 Actor::LabelPlace() const {
  const Vec2 head = body->GetVSInfoPosition(true);
  return {head.x, std::max(head.y, body->GetTopDecorPosition().y)};
}

}  // namespace game
