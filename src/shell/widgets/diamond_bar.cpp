#include "shell/widgets/diamond_bar.h"

#include <cmath>

#include "foundation/hooks.h"
#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "telemetry/tracker.h"

namespace game {

void DiamondBar::Created() {
  shown_ = UserInfoManager::Instance().diamond;
  UserInfoManager::Instance().diamond.Subscribe(this, [this](int diamonds) { Count(diamonds); });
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
