#include "mechanics/curtain.h"

#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {
namespace {

constexpr int kAbove = 90;                   // the room, below dialogs
constexpr double kFade = 0.5, kRises = 0.8;  // s
constexpr float kBeyond = 2600;              // the screen

}  // namespace

Task<> Change(Curtain curtain, std::function<void()> behind) {
  const bool bubbles = curtain == Curtain::Bubbles;
  const Object cover = MakeLayout(bubbles ? "BubbleCurtain" : "DarkCurtain", {});
  const Scope gone([cover] { cover.Destroy(); });
  cover.MakeCanvas(kAbove);
  const Object foam = cover.FindBelow("foam");
  cover.SetAlpha(bubbles);
  if (bubbles) {
    SEPlayer::Instance().PlayOneShot("SE_Bubble");
    foam.SetPosition({0, -kBeyond});
    co_await MoveYTo(foam, 0, kRises, Ease::OutQuad);
  } else {
    co_await FadeTo(cover, 1, kFade);
  }
  behind();
  if (bubbles) co_await MoveYTo(foam, kBeyond, kRises, Ease::InQuad);
  else co_await FadeTo(cover, 0, kFade);
}

}  // namespace game
