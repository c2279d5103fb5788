#include "mainroom/navigation.h"

#include "foundation/dialog.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "net/app_manager.h"
#include "platform/tree/tween.h"
#include "shell/screen_wipe.h"
#include "shell/season.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

struct Tab {
  NavigationType type;
  const char* button;
  AppLocation location;
  BusEventCode jump;
};
constexpr double kPatience = 0.4;  // s with the old tab, after a tap
constexpr Tab kTabs[] = {
    {NavigationType::Home, "home", AppLocation::TabMain, BusEventCode::JumpToMain},
    {NavigationType::Shop, "shop", AppLocation::TabShop, BusEventCode::JumpToShop},
    {NavigationType::Versus, "versus", AppLocation::TabBattle, BusEventCode::JumpToBattle},
    {NavigationType::Custom, "custom", AppLocation::TabCustom, BusEventCode::JumpToRole},
    {NavigationType::Adventure, "adventure", AppLocation::TabAdventure, BusEventCode::JumpToChallenge},
};
const Tab& TabOf(NavigationType type) { return kTabs[static_cast<int>(type)]; }

NavigationType Current() { return LatestTab::Instance().type; }

}  // namespace

void NavigationBar::Created() {
  pages_ = object.Parent().Find("pages");
  object.SetHeight(object.Size().y + ScreenUtils::GetCanvasOutsideBottom());
  for (const Tab& tab : kTabs) {
    const Button button = buttons_[tab.type] = ui(tab.button);
    button.SetClickable(MainRoomPage::Find(tab.type) != nullptr);
    button.OnClick([this, type = tab.type] {
      JumpToNavigationTypePage(type);
      const bool has_own = type == NavigationType::Home || type == NavigationType::Versus;
      if (NavigationPage* page = PageOf(type); page && !has_own) ShowPopups(*page, {Popup::Tab});
    });
  }
  const Object waits = buttons_[NavigationType::Versus].Find("waits");
  const auto mark_versus = [=] {  // nothing waits while it is closed
    waits.SetActive(AppState::Season && AppState::Season->IsOpen());
  };
  Seasons::Fetched.Subscribe(this, mark_versus);
  mark_versus();
  customNewHint.SetActive(false);
  NotificationCenter::RoleAdded.Subscribe(
      this, [this](int) { customNewHint.SetActive(MainRoomPage::Find(NavigationType::Custom) != nullptr); });
  NotificationCenter::NeedMoreDiamonds.Subscribe(this, [this] {
    DialogManager::DismissAllDialog();  // the shop lies below them
    Jump({.Code = BusEventCode::JumpToDiamondStore});
  });
  Eventbus::Instance().EventSubject.Subscribe(this, [this](const BusEvent& event) { Jump(event); });
}

// Where he was to go, or the tab that the player left; one who left from the shop begins at home.
Task<> NavigationBar::Start() {
  const NavigationType last = Current();
  ChangePanel(NavigationType::Home);
  ScreenWipeManager::Instance().ReadyToIn();  // the adventure may have left it closed
  if (const auto jump = std::exchange(LatestTab::Instance().jump, {})) Jump(*jump);
  else if (last != NavigationType::Shop && last != NavigationType::Home) {
    if (NavigationPage* page = PageOf(last)) page->LayGround();
    Enter(last, {.Code = TabOf(last).jump}, true);
  }
  return {};
}

void NavigationBar::JumpToNavigationTypePage(NavigationType type) { Go(type, {.Code = TabOf(type).jump}, false); }

void NavigationBar::Jump(BusEvent event) {
  if (event.Code == BusEventCode::JumpToDiamondStore) Go(NavigationType::Shop, event, true);
  for (const Tab& tab : kTabs)
    if (event.Code == tab.jump) Go(tab.type, event, tab.type != NavigationType::Home);
}

// A new page comes with its ground; until then the present one stays.
Task<> NavigationBar::Go(NavigationType type, BusEvent event, bool force) {
  if (coming_ == type) co_return;
  coming_ = type;
  const bool is_new = !panels_[type];
  if (const Ref<NavigationPage> page = PageOf(type); page && is_new) {
    page->object.SetActive(false);
    const Task<> ground = page->LayGround();
    const double limit = UnscaledRunningTime() + kPatience;
    if (!ground.Ended()) co_await Until([&] { return ground.Ended() || UnscaledRunningTime() > limit; });
    if (coming_ != type) co_return;  // the player has chosen another one meanwhile
  }
  coming_.reset();
  Enter(type, std::move(event), force);
}

// Forced, the present page hears the jump, too.
Task<> NavigationBar::Enter(NavigationType type, BusEvent event, bool force) {
  const NavigationType before = Current();
  const Ref<NavigationPage> page = PageOf(type);
  if (!page || (type == before && !force)) co_return;
  if (type != before) {
    AppManager::ChangeAppLocation(TabOf(type).location);
    if (type == NavigationType::Shop) Tracker::Send("market_animation_list", "enter");
    ChangePanel(type);  // which may end other sounds
    if (const bool called = type == NavigationType::Versus && force; !called && type != NavigationType::Custom)
      SEPlayer::Instance().PlayOneShot("SE_Tap");
  }
  if (type == NavigationType::Custom) customNewHint.SetActive(false);
  const bool shown = co_await page->Enter(std::move(event));
  if (!shown && Current() == type && before != type) ChangePanel(before);
}

NavigationPage* NavigationBar::PageOf(NavigationType type) {
  Ref<NavigationPage>& page = panels_[type];
  if (const MainRoomPage* known = MainRoomPage::Find(type); !page && known) page = known->open(pages_);
  return page.Get();
}

void NavigationBar::ChangePanel(NavigationType type) {
  const float from = buttons_[LatestTab::Instance().type].Position().x, to = buttons_[type].Position().x;
  LatestTab::Instance().type = type;
  if (type == NavigationType::Custom) SoundManager::Instance().PauseAdvBGM();
  else if (type != NavigationType::Adventure) SoundManager::Instance().PlayBGM();
  NavigationPage* chosen = PageOf(type);
  for (const auto& [other, page] : panels_)
    if (page) page->object.SetActive(page.Get() == chosen);
  for (const auto& [tab, button] : buttons_) {
    const Color colour = StyleColor(tab == type ? "accent" : "quiet");
    for (Graphic* part : button.Find("icon").AllBelow<Graphic>()) part->color = colour;
    button.Find("caption").SetGraphicColor(colour);
    button.Find("light").SetActive(tab == type);
  }
  if (!chosen) return;
  if (chosen->covered || from == to) return;
  KillTweens(chosen->object);
  chosen->object.SetPosition({to > from ? 120.f : -120.f, 0});  // from where its tab lies
  MoveXTo(chosen->object, 0, 0.2, Ease::OutCubic);
}

}  // namespace game
