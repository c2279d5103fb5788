#include "battle/versus_board.h"

#include <algorithm>
#include <cstdio>

#include "foundation/head_icon_manager.h"
#include "foundation/i18n.h"
#include "platform/tree/tween.h"
#include "playroom/play_widgets.h"

namespace game {
namespace {

constexpr double kLeanTime = 0.15;  // s in which the bar goes most of its way
constexpr int kHurry = 10;          // s: the last ones are counted down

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
    const int points = SideScore(*match_, fighter.side);
    if (std::exchange(side->points, points) != points) side->score = std::to_string(points);
  }
  const float wanted = Lean(left.points, right.points, match_->FullScore());
  lean_ += (wanted - lean_) * float(std::min(1.0, FrameTime() / kLeanTime));
  lean.SetAmount(lean_);
  front.SetAnchors({lean_, 0.5f}, {lean_, 0.5f});

  ShowLead();
  ShowTime(int(std::max(left_ms, 0.0) / 1000));
}

void VersusBoard::ShowLead() {
  const int ahead = left.points - right.points;
  if (std::exchange(ahead_, ahead) == ahead) return;
  const Side* leader = ahead > 0 ? &left : &right;
  if (ahead == 0) leader = nullptr;
  gap = ahead ? "+" + std::to_string(std::abs(ahead)) : "";
  gap.SetPosition({ahead > 0 ? -72.f : 72.f, 0});  // on the leader's part of the bar
  if (std::exchange(leader_, leader) == leader) return;
  for (const Side* side : {&left, &right}) side->crown.SetActive(side == leader);
  if (!leader) return;
  leader->crown.SetScale(2);
  ScaleTo(leader->crown, 1, 0.3);
}

void VersusBoard::ShowTime(int seconds) {
  if (std::exchange(seconds_, seconds) == seconds) return;
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
  time = text;
  if (seconds >= kHurry) return;
  time.SetColor(StyleColor("accent"));
  time.SetScale(1.4f);
  ScaleTo(time, 1, 0.4);
}

void VersusBoard::Answer(PlayType side, const Hit& hit) {
  const Side& of = Of(side);
  const JudgementLook look = LookOf(hit.result);
  if (of.fighter != &match_->fighters[match_->self])
    of.word = I18N::Text(look.text) + (hit.combo > 1 ? "  " + std::to_string(hit.combo) : "");
  of.word.SetColor(StyleColor(look.color));
  KillTweens(of.head);
  of.head.SetScale(IsValidScore(hit.result) ? 1.12f : 0.8f);
  ScaleTo(of.head, 1, 0.2);
}

}  // namespace game
