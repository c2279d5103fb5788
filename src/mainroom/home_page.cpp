// The first tab: the song list, and above it who plays and what they own.

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "mainroom/navigation.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/players.h"
#include "solo/song_list.h"
#include "songs/play.h"

namespace game {
namespace {

class HomePageTopView : public View {
 public:
  const Object AddOns = ui("addOns"), BelowName = ui("belowName");

 private:
  void Created() override {
    Open<NameBox>(ui("name"))->FollowSelf();
    Open<DiamondBar>(ui("diamonds"));
    Button(ui("SettingsButton")).OnClick([] { Prompt::Settings(); });
  }
};

class HomePage : public NavigationPage {
  void Created() override {
    auto* list = Open<SongList>(object);
    auto* top = Open<HomePageTopView>(object);
    OpenAddOns(AddOn::Home, top->AddOns);
    OpenAddOns(AddOn::Name, top->BelowName);
    list->atTop.Subscribe(top, [top](float share) {
      for (const Object& buttons : {top->AddOns, top->BelowName}) {
        buttons.SetActive(share > 0);
        buttons.SetAlpha(share);
      }
    });
  }

  // After a chapter or a match only what the player has just earned.
  void Shown() override {
    const bool after_play = AppState::Mode == PlayMode::Adventure || AppManager::CameFrom == AppLocation::VSBattle;
    if (AppConfigManager::Plain()) return;
    if (after_play) ShowPopups(*this, {Popup::Home}, 0);
    else ShowPopups(*this, {Popup::Home, Popup::Tasks});
  }
};
const MainRoomPage kHome(NavigationType::Home, [](Object parent) { return Open<HomePage>(parent); });

}  // namespace
}  // namespace game
