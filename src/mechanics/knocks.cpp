#include "mechanics/knocks.h"

#include <random>

#include "foundation/sounds.h"
#include "platform/tree/tween.h"

namespace game {
namespace {

constexpr double kFlash = 0.3, kStar = 0.3, kDarkens = 0.5, kSign = 1.1;  // s
constexpr double kPause = 100;                                            // ms
constexpr int kKnocks = 3, kManyStars = 10;
constexpr Tone kRed{{1, 0.35f, 0.35f}, {0.4f, 0, 0, 0}}, kBlack{{0, 0, 0, 0.5f}}, kGone{{0, 0, 0, 0}};
constexpr float kNear = 0.25f, kWide = 0.4f;  // of his height, around his middle
constexpr float kHeight = 300;                // of a singer, in the units in which these pictures are drawn
constexpr int kInFront = 20;

// A layout at his middle, as large as he is; it goes by itself.
Object MakeAt(const Ref<Actor>& whom, const char* layout, float spread, double seconds) {
  static std::minstd_rand dice;
  const auto aside = [spread] { return std::uniform_real_distribution<float>(-spread, spread)(dice); };
  const Vec2 feet = whom->Feet(), head = whom->LabelPlace();
  const float height = std::max(head.y - feet.y, 0.1f);
  const Object holder = Object::Make(layout);
  holder.SetPosition(Mix(feet, head, 0.5f) + Vec2{aside(), aside()} * height);
  holder.SetScale(height / kHeight);
  const Object made = MakeLayout(layout, holder);
  holder.SetSorting(kInFront);
  FadeTo(holder, 0, seconds / 3).After(seconds * 2 / 3).OnEnd([holder] { holder.Destroy(); });
  return made;
}

void Star(const Ref<Actor>& whom, float spread) {
  const Object star = MakeAt(whom, "Knock", spread, kStar);
  star.SetAngle(float(std::rand() % 90));
  star.SetScale(0.3f);
  ScaleTo(star, 1, kStar / 2, Ease::OutCubic);
}

// The figure itself: what lies over it stays, of who is beaten or in ink.
Object Figure(const Ref<Actor>& of) { return of->body->GetRolePart()->ContentGameObject; }

void Redden(const Ref<Actor>& whom) {
  const Object body = Figure(whom);
  KillTweens(body);
  body.SetTint(kRed.by, kRed.add);
  TintTo(body, {}, kFlash);
  SEPlayer::Instance().PlayOneShot("SE_UnderAttack");
}

}  // namespace

void Knock(const Ref<Actor>& whom) {
  if (!whom) return;
  Redden(whom);
  Star(whom, kNear);
}

Task<> Batter(Ref<Actor> whom) {
  for (int knock = 0; whom && knock < kKnocks; ++knock) {
    Redden(whom);
    for (int star = 0; star < kManyStars; ++star) Star(whom, kWide);
    co_await Delay(kStar * 1000 + kPause);
  }
}

void Show(const Ref<Actor>& by, Played what) {
  constexpr struct {
    Played what;
    const char *sign, *sound;
  } kSigns[] = {{Played::Unguarded, "broken", "SE_ShieldBroken"},
                {Played::Mended, "mended", "SE_Healing"},
                {Played::Struck, "struck", nullptr},
                {Played::Guarded, "guarded", "SE_HitShield"}};
  const auto found = std::ranges::find(kSigns, what, [](const auto& sign) { return sign.what; });
  if (!by || found == std::end(kSigns)) return;
  if (found->sound) SEPlayer::Instance().PlayOneShot(found->sound);
  const Object signs = MakeAt(by, "PlayedSigns", 0, kSign), sign = signs.FindBelow(found->sign);
  sign.SetActive(true);
  sign.SetScale(0.4f);
  ScaleTo(sign, 1, 0.2, Ease::OutCubic);
}

void Dismiss(const Ref<Actor>& whom, bool with_a_bang) {
  if (!whom) return;
  const Object body = Figure(whom);
  KillTweens(body);
  if (with_a_bang) {
    for (int star = 0; star < kManyStars; ++star) Star(whom, kWide);
    SEPlayer::Instance().PlayOneShot("SE_UnderAttack");
    return body.SetActive(false);
  }
  TintTo(body, kBlack, kDarkens).Next(TintTo(body, kGone, kDarkens));
}

}  // namespace game
