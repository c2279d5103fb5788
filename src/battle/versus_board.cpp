#include "battle/versus_board.h"

#include <algorithm>
#include <cstdio>

#include "foundation/head_icon_manager.h"
#include "foundation/i18n.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr double kLeanTime = 0.15;  // s in which the bar goes most of its way

TexturePtr HeadOf(const Fighter& fighter) {
  const bool known = fighter.team && size_t(fighter.role) < fighter.team->roles.size();
  const std::string rid = known ? fighter.team->roles[size_t(fighter.role)].role.Rid : "";
  const TexturePtr head = HeadIconManager::Instance().GetTextureByName(rid + "_iconO");
  return head ? head : HeadIconManager::Instance().GetTextureByName("BF_selfmade_iconO");
}

}  // namespace

// An eighth of the full score ahead, and the bar is all the leader's.
float Lean(int left, int right, int full_score) {
  return std::clamp(0.5f + float(left - right) * 4 / float(std::max(full_score, 1)), 0.f, 1.f);
}

void VersusBoard::Begin(const Match& match) {
  match_ = &match;
  for (const Fighter& fighter : match.fighters) {
    Side& side = Of(fighter.side);
    if (side.fighter) continue;  // the first one of each side
    side.fighter = &fighter;
    side.name = &fighter == &match.fighters[match.self] ? I18N::Text("vs_you") : fighter.name;
  }
}

void VersusBoard::Show(double left_ms) {
  for (Side* side : {&left, &right}) {
    if (!side->fighter || (hide_rival && side->fighter != &match_->fighters[match_->self])) continue;
    const Fighter& fighter = *side->fighter;
    if (fighter.team && std::exchange(side->role, fighter.role) != fighter.role) side->head.SetTexture(HeadOf(fighter));
    const int points = fighter.tally.Points();
    if (std::exchange(side->points, points) != points) side->score = std::to_string(points);
  }
  const float wanted = Lean(left.points, right.points, match_->FullScore());
  lean_ += (wanted - lean_) * float(std::min(1.0, FrameTime() / kLeanTime));
  lean.SetAmount(lean_);
  front.SetAnchors({lean_, 0.5f}, {lean_, 0.5f});

  const int seconds = int(std::max(left_ms, 0.0) / 1000);
  if (std::exchange(seconds_, seconds) == seconds) return;
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
  time = text;
}

void VersusBoard::Greet(PlayType side) {
  const Image& head = Of(side).head;
  KillTweens(head);
  head.SetScale(1.12f);
  ScaleTo(head, 1, 0.2);
}

}  // namespace game
