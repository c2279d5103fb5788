#include "stage/actor.h"

namespace game {

constexpr float kTowardsMiddle = 0.75f, kHighestWord = 2.5f;  // what a tall singer says hides no score

void Actor::Bring(std::shared_ptr<const BattleTeam> team, bool left) {
  team_ = std::move(team);
  left_ = left;
  shown_ = -1;
  ShowRole(0);
}

void Actor::ShowRole(int index) {
  if (!team_ || index < 0 || size_t(index) >= team_->roles.size() || index == shown_) return;
  shown_ = index;
  const RoleLook& look = team_->roles[size_t(index)];
  body->UpdateRoleFromPrefab(look.figure.prefab, true);
  if (look.decors)
    for (const auto& [location, decor] : look.decors->DecorPrefabs)
      body->UpdateDecorFromPrefabWithAnchors(location, decor.prefab, decor.info);
  body->SetRoleMirror(left_);
  body->SetDecorMirror(left_);
  body->UpdateSpriteGroupOrder();
  body->SetFlying(true);
}

void Actor::Sing(GameDetailKeyType lane, bool success) {
  if (auto* singer = body->GetRoleAnimator<SingerAnimator>()) singer->Sing(int(lane), success);
}

void Actor::Say(const EmoticonInfoModel& emoticon) {
  const Vec2 head = LabelPlace();
  body->RefreshEmojiPosition({head.x * kTowardsMiddle, std::min(head.y, kHighestWord)});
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
