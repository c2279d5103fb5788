#pragma once
// The five tabs of the main room. A feature brings its page in a file of its own; a tab without a page can't be entered:
//
//   const MainRoomPage kShop(NavigationType::Shop, [](Object parent) { return Open<ShopPanel>(parent); });
//
// Others jump by Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToShop}). The page is made on its first
// visit, stays until the player leaves the main room, and learns from the event what it is to show.

#include <functional>
#include <map>

#include "foundation/notifications.h"
#include "platform/tree/view.h"

namespace game {

enum class NavigationType { Home, Shop, Versus, Custom, Adventure };

class NavigationPage : public View {
 public:
  // On each visit, whether by its tab or by a jump. False when it has nothing to show: the player goes back.
  virtual Task<bool> Enter(BusEvent /*jump*/) { co_return true; }
};

class MainRoomPage {
 public:
  MainRoomPage(NavigationType type, std::function<NavigationPage*(Object parent)> open);
  ~MainRoomPage();  // the tab is again as it was before

 private:
  const NavigationType type_;
  std::function<NavigationPage*(Object)> before_;
};

class NewNavigationBarController : public View {
 public:
  void JumpToNavigationTypePage(NavigationType type);  // what its button does
  void Jump(BusEvent event);

 private:
  void Created() override;
  Task<> Start() override;
  Task<> Enter(NavigationType type, BusEvent event, bool force);
  void ChangePanel(NavigationType type);
  NavigationPage* PageOf(NavigationType type);

  Object pages_;
  Object customNewHint = ui("customNewHint");
  std::map<NavigationType, Button> buttons_;
  std::map<NavigationType, Ref<NavigationPage>> panels_;
};

}  // namespace game
