#include "shell/widgets/diamond_bar.h"

#include <cmath>

#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kFlock = 5;
constexpr double kFlight = 0.42, kApart = 0.04;  // s

}  // namespace

Scope DiamondBar::Hold(int diamonds) {
  held_ = held_ + diamonds;
  return Scope([diamonds] { held_ = held_ - diamonds; });
}

Task<> DiamondBar::FlyHome(Object from, Scope held) {
  const std::vector<DiamondBar*> bars = FindAll<DiamondBar>();
  if (bars.empty()) co_return;
  const Ref<DiamondBar> bar = bars.back();
  const Object sky = Object::Make("flight", DialogManager::DialogParent());
  sky.MakeCanvas(DialogManager::SORTING_ORDER_LIMIT - 1);
  const Vec2 start = from.WorldPosition(), home = bar->object.Find("diamond").WorldPosition();
  for (int i = 0; i < kFlock; ++i) {
    const Object diamond = MakeLayout("DrawnDiamonds", sky);
    diamond.SetScale(0.6f);
    diamond.SetWorldPosition(start + Vec2{70.f * static_cast<float>(i % 3 - 1), 40.f * static_cast<float>(i % 2)});
    MoveWorldTo(diamond, home, kFlight, Ease::InQuad)
        .With(ScaleTo(diamond, 0.25f, kFlight))
        .After(kApart * i)
        .Unscaled();
  }
  co_await UnscaledDelay(kFlight * 1000);
  held = Scope();
  for (const Object& diamond : sky.Children()) {
    diamond.Destroy();
    if (bar) bar->Bump();
    co_await UnscaledDelay(kApart * 1000);
  }
  sky.Destroy();
}

void DiamondBar::Bump() {
  KillTweens(count);
  count.SetScale(1.15f);
  ScaleTo(count, 1, 0.2).Unscaled();
}

void DiamondBar::Created() {
  shown_ = UserInfoManager::Instance().diamond - held_;
  UserInfoManager::Instance().diamond.Subscribe(this, [this](int diamonds) { Count(diamonds - held_); });
  held_.Subscribe(this, [this](int held) { Count(UserInfoManager::Instance().diamond - held); });
  AppState::App.Subscribe(this, [this](AppLocation at) { addButton.SetActive(static_cast<int>(at) < 0); });  // a tab
  addButton.OnClick([] {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    Tracker::Send("v2_market_diamond_list", "click_add_diamond");
    UserNameManager::NeedMoreDiamonds();
  });
}

// What was won or spent runs through the number.
void DiamondBar::Count(int diamonds) {
  KillTweens(this);
  count = std::to_string(shown_);
  if (diamonds == shown_) return;
  TweenTo(
      this, [this] { return float(shown_); },
      [this](float now) { count = std::to_string(shown_ = int(std::lround(now))); }, float(diamonds), 0.6,
      Ease::OutCubic);
}

}  // namespace game
