// The first tab: the song list, and above it who plays and what they own.

#include "mainroom/navigation.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "shell/widgets/players.h"
#include "solo/song_list.h"
#include "songs/play_room_center.h"

namespace game {
namespace {

class HomePageTopView : public View {
 public:
  const Object AddOns = ui("addOns"), BelowName = ui("belowName");

 private:
  Text diamondText = ui("diamondText");
  int shown_ = UserInfoManager::Instance().diamond;

  void Created() override {
    Open<NameBox>(ui("name"))->FollowSelf();
    UserInfoManager::Instance().diamond.Subscribe(this, [this](int diamonds) { Count(diamonds); });
  }

  // What was won or spent runs through the number.
  void Count(int diamonds) {
    KillTweens(this);
    diamondText = std::to_string(shown_);
    if (diamonds == shown_) return;
    TweenTo(this, [this] { return float(shown_); },
            [this](float count) { diamondText = std::to_string(shown_ = int(std::lround(count))); }, float(diamonds), 0.6,
            Ease::OutCubic);
  }
};

class HomePage : public NavigationPage {
  void Created() override {
    Open<MainViewController>(object);
    const auto* top = Open<HomePageTopView>(object);
    OpenAddOns(AddOn::Home, top->AddOns);
    OpenAddOns(AddOn::Name, top->BelowName);
  }

  // After a chapter or a match only what the player has just earned.
  void Shown() override {
    const std::string& before = SceneHelper::GetPrevSceneName();
    const bool after_play = PlayRoomCenter::Instance().CurrentPlayMode == PlayMode::Adventure ||
                            before == "VersusLoading" || before == "VersusPlayRoomEnd";
    if (AppConfigManager::SHMS()) return;
    if (after_play) ShowPopups(*this, {Popup::Home}, 0);
    else if (!SceneHelper::ShouldIgnoreShowPopup()) ShowPopups(*this, {Popup::Home, Popup::Tasks});
  }
};
const MainRoomPage kHome(NavigationType::Home, [](Object parent) { return Open<HomePage>(parent); });

}  // namespace
}  // namespace game
