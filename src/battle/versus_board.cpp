#include "battle/versus_board.h"

#include <algorithm>
#include <cstdio>

#include "foundation/head_icon_manager.h"
#include "foundation/i18n.h"
#include "platform/tree/tween.h"
#include "playroom/play_widgets.h"
#include "roles/own_roles_manager.h"
#include "songs/pictures.h"
#include "stage/actor.h"

namespace game {
namespace {

constexpr double kLeanTime = 0.15;                     // s in which the bar goes most of its way
constexpr int kHurry = 10;                             // s: the last ones are counted down
constexpr float kStrip = 152, kGap = 12, kHalf = 480;  // widths; the last one of all strips of a side

}  // namespace

void ShowHead(Image head, const Fighter& fighter) {
  const bool known = fighter.team && size_t(fighter.role) < fighter.team->roles.size();
  const RoleModel role = known ? fighter.team->roles[size_t(fighter.role)].role : RoleModel();
  const bool dressed = fighter.actor && fighter.actor->Shows(Form::Apocalypse);
  const std::string other = dressed ? fighter.actor->Look().figure.apocalypseHead : "";
  const std::string name = OwnRolesManager::IsDefaultRid(role.Rid) ? "BF_selfmade" : role.Rid;
  const TexturePtr own = HeadIconManager::Instance().GetTextureByName(other.empty() ? name + "_iconO" : other);
  head.SetTexture(own);
  head.SetActive(own != nullptr);
  if (other.empty()) Pictures::Load(head, role.HeadIcon);
}

// An eighth of the full score ahead, and the bar is all the leader's.
float Lean(int left, int right, const Match& match) {
  const int span = match.span > 0 ? match.span : std::max(match.FullScore() / 4, 1);
  return std::clamp(0.5f + float(left - right) / float(span), 0.f, 1.f);
}

void VersusBoard::Begin(const Match& match) {
  match_ = &match;
  for (const PlayType play : {PlayType::Boss, PlayType::Bf}) {
    Side& side = Of(play);
    const Fighter* front = InFront(match, play);
    const bool own = front == &match.fighters[match.self];
    if (front) side.name = own ? I18N::Text("vs_you") : front->name;
    if (SingersOf(match, play) > 1) BeginTeam(side, play, own);
  }
}

// Its name is the mode's, its head that of who stands in the light. Below the bar each of its singers has a strip.
void VersusBoard::BeginTeam(Side& side, PlayType play, bool own) {
  const auto look = match_->sides.find(play);
  const bool known = look != match_->sides.end(), on_left = play == PlayType::Boss;
  const Color color = ColorOf(*match_, play);
  (on_left ? Object(lean) : lean.Parent()).SetGraphicColor(color);
  if (known) side.name = look->second.name + (own && match_->sides.size() > 1 ? " · " + I18N::Text("vs_you") : "");
  if (known && look->second.color) {
    side.name.SetColor(color);
    side.name.part()->style.shadow = look->second.border;
    side.name.part()->style.shadow_offset = {0, -4};
  }
  side.team = true;
  side.word.SetActive(false);

  const float all = float(SingersOf(*match_, play)), width = std::min(kStrip, (kHalf + kGap) / all - kGap);
  for (const Fighter& fighter : match_->fighters) {
    if (fighter.side != play) continue;
    const Object strip = MakeLayout("BoardStrip", side.strips);
    strip.SetWidth(width);
    const Image made(strip.FindBelow("made"));
    made.SetColor(color);
    if (&fighter == &match_->fighters[match_->self]) made.SetColor(StyleColor("accent"));
    strips_.emplace_back(&fighter, made);
  }
}

void VersusBoard::Show(double now, double length) {
  for (const PlayType play : {PlayType::Boss, PlayType::Bf}) {
    Side& side = Of(play);
    const Fighter* front = InFront(*match_, play);
    if (!front || (hide_rival && play != match_->fighters[match_->self].side)) continue;
    const int shown = front->role * 2 + (front->actor && front->actor->Shows(Form::Apocalypse));
    const bool other = std::exchange(side.front, front) != front;
    if (front->team && (std::exchange(side.role, shown) != shown || other)) ShowHead(side.head, *front);
    const int points = SideScore(*match_, play);
    if (std::exchange(side.points, points) != points) side.score = std::to_string(points);
  }
  for (const auto& [fighter, made] : strips_)
    made.SetAmount(float(fighter->tally.score) / float(std::max(match_->FullScore(), 1)));
  const float wanted = Lean(Worth(PlayType::Boss), Worth(PlayType::Bf), *match_);
  lean_ += (wanted - lean_) * float(std::min(1.0, FrameTime() / kLeanTime));
  lean.SetAmount(lean_);
  front.SetAnchors({lean_, 0.5f}, {lean_, 0.5f});

  ShowLead();
  ShowTime(int(std::max(length - now, 0.0) / 1000));
  sung.SetAmount(length > 0 ? float(now / length) : 0);
}

int VersusBoard::Worth(PlayType side) const {
  const Fighter* front = InFront(*match_, side);
  return int(float(side == PlayType::Boss ? left.points : right.points) * (front ? front->worth : 1));
}

void VersusBoard::ShowLead() {
  const int ahead = left.points - right.points;
  if (std::exchange(ahead_, ahead) == ahead) return;
  const Side* leader = ahead > 0 ? &left : &right;
  if (ahead == 0) leader = nullptr;
  gap = ahead ? "+" + std::to_string(std::abs(ahead)) : "";
  gap.SetPosition({ahead > 0 ? -72.f : 72.f, 0});  // on the leader's part of the bar
  if (std::exchange(leader_, leader) == leader) return;
  for (const Side* side : {&left, &right}) side->crown.SetActive(side == leader && side->head.Active());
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

void VersusBoard::Answer(const Fighter& by, const Hit& hit) {
  if (&by != InFront(*match_, by.side)) return;
  const Side& of = Of(by.side);
  const JudgementLook look = LookOf(hit.result);
  if (&by != &match_->fighters[match_->self])
    of.word = I18N::Text(look.text) + (hit.combo > 1 ? "  " + std::to_string(hit.combo) : "");
  of.word.SetColor(StyleColor(look.color));
  KillTweens(of.head);
  of.head.SetScale(IsValidScore(hit.result) ? 1.12f : 0.8f);
  ScaleTo(of.head, 1, 0.2);
}

}  // namespace game
