#pragma once
// The bar of the main room's five tabs. What is behind them registers itself, see shell/places.h.

#include <map>

#include "shell/places.h"

namespace game {

class NavigationBar : public View {
 public:
  void JumpToNavigationTypePage(NavigationType type);  // what its button does
  void Jump(BusEvent event);

 private:
  void Created() override;
  Task<> Start() override;
  Task<> Enter(NavigationType type, BusEvent event, bool force);
  void ChangePanel(NavigationType type);
  Task<> Go(NavigationType type, BusEvent event, bool force);
  NavigationPage* PageOf(NavigationType type);

  Object pages_;
  Object customNewHint = ui("customNewHint");
  std::map<NavigationType, Button> buttons_;
  std::map<NavigationType, Ref<NavigationPage>> panels_;
  std::optional<NavigationType> coming_;  // its page has no ground yet
};

}  // namespace game
