// Dialogs that come by themselves.

#include "shell/places.h"

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "net/app_run_helper.h"
#include "platform/system/services.h"
#include "shell/user_info_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

std::vector<int> shown;
bool stays = true;
Task<bool> Show(int place) {
  shown.push_back(place);
  co_return stays || place != 51;
}
template <int place>
Popup::Entry Entry(bool due = true, bool once = false) {
  return {.due = [=] { return due; }, .show = [] { return Show(place); }, .once = once};
}
const Popup kPopups[] = {{Popup::Home, 53, Entry<53>()}, {Popup::Home, 50, Entry<50>(true, true)},
                         {Popup::Home, 51, Entry<51>()}, {Popup::Home, 52, Entry<52>(false)},
                         {Popup::Home, 54, Entry<54>()}, {Popup::Tasks, 50, Entry<60>()}};

class Screen : public View {};

TEST(Popups, TakeTurns) {
  const std::vector<int> first = {50, 51, 53, 60}, second = {51, 53, 54, 60}, led_away = {51};
  const auto run = [](Screen* screen, int last_place = 99) {
    shown.clear();
    Await(ShowPopups(*screen, {Popup::Home, Popup::Tasks}, last_place));
    return shown;
  };
  auto* screen = Open<Screen>();
  EXPECT_EQ(run(screen), first);
  EXPECT_EQ(run(screen), second);
  stays = false;
  EXPECT_EQ(run(screen), led_away);
  stays = true;
  EXPECT_EQ(run(screen, 52).front(), 51);
  screen->object.SetActive(false);
  EXPECT_TRUE(run(screen).empty());
}

bool asked = false, arrived = false;
Task<bool> ShowLate() {
  asked = true;
  co_await Until([] { return arrived; });
  co_return co_await Show(55);
}
const Popup kLate(Popup::Tab, 55, {.due = [] { return true; }, .show = ShowLate});

TEST(Popups, DontFollowThePlayer) {
  shown.clear();
  auto* screen = Open<Screen>();
  ShowPopups(*screen, {Popup::Tab});
  ASSERT_TRUE(FramesUntil([] { return asked; }));
  const auto run_frames = [](int count) { FramesUntil([&] { return count-- == 0; }); };
  screen->object.Destroy();
  run_frames(2);
  arrived = true;
  run_frames(2);
  EXPECT_TRUE(shown.empty());
}

bool asks = false;
const Popup kQuestion(Popup::Tasks, 61, {.due = [] { return asks; }, .show = [] { return Show(61); }});

TEST(Popups, CoverNoOpenDialogAndKnowItsAnswer) {
  shown.clear();
  asks = true;
  DialogTool::CreateAlertDialog({.message = "A challenge", .doneText = "Accept"})->Show();
  const auto run = ShowPopups(*Open<Screen>(), {Popup::Tasks});
  const double soon = UnscaledRunningTime() + 0.1;
  ASSERT_TRUE(FramesUntil([=] { return UnscaledRunningTime() > soon; }));
  EXPECT_TRUE(shown.empty());
  asks = false;
  DialogManager::DismissAllDialog();
  EXPECT_TRUE(FramesUntil([&] { return run.Ended(); }));
  EXPECT_EQ(shown, std::vector<int>{60});
}

TEST(Popups, InviteToSignInOnce) {
  struct Platform : Services {
    bool HasSignIn() override { return true; }
  } platform;
  SetOutsideServices(&platform);
  int opened = 0;
  const Scope end([settings = std::exchange(Prompt::Settings, [&] { ++opened; })] {
    Prompt::Settings = settings;
    SetOutsideServices(nullptr);
  });
  PlayerPrefsSaveManager::DeleteAll();
  AppRunHelper::InstallTime = UnixTimeMs() - 12 * 60 * 60 * 1000;
  UserInfoManager::GamePlayCount = 10;
  auto* screen = Open<Screen>();
  const auto run = [=] {
    shown.clear();
    return ShowPopups(*screen, {Popup::Home});
  };
  const auto invitation = [] { return DialogManager::IsDialogShowing<ConfirmTipsDialog>(); };
  Await(run());

  UserInfoManager::GamePlayCount = 11;
  const auto invited = run();
  ASSERT_TRUE(FramesUntil(invitation));
  DialogManager::GetDialog<ConfirmTipsDialog>()->doneButton.part()->Click();
  ASSERT_TRUE(FramesUntil([&] { return invited.Ended(); }));
  EXPECT_EQ(opened, 1);
  EXPECT_TRUE(shown.empty());  // the player is in the settings now
  Await(run());
  EXPECT_FALSE(shown.empty());
  PlayerPrefsSaveManager::DeleteAll();
}

}  // namespace
}  // namespace game
