// What players set about the game and themselves, from the wheel at home.

#include "devserver/control.h"
#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/sounds.h"
#include "net/udid_manager.h"
#include "platform/system/services.h"
#include "shell/links.h"
#include "shell/push.h"
#include "shell/store_review.h"
#include "shell/user_info_manager.h"
#include "shell/user_name_manager.h"
#include "tests/shell/whole_game.h"

namespace game {
namespace {

class Settings : public WholeGame {
 protected:
  void SetUp() override {
    WholeGame::SetUp();
    server.Fail("/korvandel/task/period/list", {.times = 0, .status = 500});  // no dialog comes by itself
  }
  void TearDown() override {
    SetOutsideServices(nullptr);
    WholeGame::TearDown();
  }
  static void OpenSettings() {
    ASSERT_TRUE(ReachesHome());
    Do("tap SettingsButton; wait SettingsDialog");
  }
  static std::string Name() { return UserNameManager::Instance().userName; }
};

TEST_F(Settings, WorkAtOnceAndAfterARestart) {
  OpenSettings();
  const auto taps = [] { return static_cast<bool>(SEPlayer::Instance().GetAudioClip("SE_Tap")); };
  EXPECT_TRUE(taps());
  Do("tap effects/toggle; tap music/toggle; tap shake/toggle");
  EXPECT_FALSE(taps());
  EXPECT_FALSE(SoundManager::Instance().audioBGM.Playing());
  Kill();
  Run();
  ASSERT_TRUE(ReachesHome());
  EXPECT_FALSE(taps());
  EXPECT_FALSE(SoundManager::IsEnableForType(SettingItem::Voice));
  EXPECT_TRUE(SoundManager::needVibrate());
}

TEST_F(Settings, ChangeANameForNothingOnceAndThenForDiamonds) {
  OpenSettings();
  const int diamonds = UserInfoManager::Instance().diamond;
  Do("tap changeName; type nameField Rain; sleep 0.5; tap ChangeNameDialog/doneButton; gone ChangeNameDialog");
  EXPECT_TRUE(FramesUntil([] { return Name().ends_with("Rain"); }));
  EXPECT_EQ(UserInfoManager::Instance().diamond, diamonds);

  Do("gone ToastMessageParent 10; tap changeName; wait price; type nameField Rainy; tap ChangeNameDialog/doneButton");
  EXPECT_TRUE(FramesUntil([] { return !Text(FindVisible("problem")).Get().empty(); }));  // so soon after the first
  EXPECT_EQ(UserInfoManager::Instance().diamond, diamonds);
  server.Later(devserver::kHour);
  Do("tap ChangeNameDialog/doneButton; gone ChangeNameDialog");
  EXPECT_TRUE(FramesUntil([] { return Name().ends_with("Rainy"); }));
  EXPECT_EQ(UserInfoManager::Instance().diamond, diamonds - 100);
}

TEST_F(Settings, MoveAnAccountToAnotherDevice) {
  OpenSettings();
  const std::string account = UDIDManager::AUID();
  Do("tap move; tap MoveAccountDialog/doneButton; wait copy");
  const std::string word = Text(FindVisible("word")).Get();

  Kill();
  PlayerPrefsSaveManager::DeleteAll();  // the other device is a new one
  PlayerPrefsSaveManager::Save();
  Run();
  const auto take = [](const std::string& typed) {
    OpenSettings();
    Do("tap move; type other " + typed + "; tap take; tap ConfirmTipsDialog/doneButton; wait Splash");
    ASSERT_TRUE(ReachesHome());
  };
  const auto stranger = [&] { return UDIDManager::AUID() != account; };
  OpenSettings();
  Do("tap music/toggle; tap closeButton");
  take("WRONG-WORD");
  Do("tap SimpleAlertDialog/doneButton");
  EXPECT_TRUE(stranger());
  take(word);
  EXPECT_FALSE(stranger());
  EXPECT_FALSE(SoundManager::IsEnableForType(SettingItem::Voice)) << "he wanted it quiet here";
}

struct Platform : Services {
  std::vector<std::string> calls;
  Permission permission = Permission::Authorized;
  std::string link;
  Task<bool> Available() override { co_return true; }
  bool HasSignIn() override { return true; }
  Task<SignedIn> SignIn() override { co_return SignedIn{.platform = 3, .proof = "fox"}; }
  void AskForReview() override { calls.push_back("review"); }
  bool HasPush() override { return true; }
  Permission PushPermission() override { return permission; }
  Task<std::string> PushToken() override { co_return "token"; }
  void OpenNotificationSettings() override { calls.push_back("settings"); }
  std::string TappedLink() override { return link; }
};

TEST_F(Settings, LeadBackToAnAccountBySigningIn) {
  Platform platform;
  SetOutsideServices(&platform);
  OpenSettings();
  const std::string account = UDIDManager::AUID();
  Do("tap signIn; wait signOut; tap signOut; wait Splash");
  ASSERT_TRUE(ReachesHome());
  EXPECT_NE(UDIDManager::AUID(), account);
  EXPECT_FALSE(UDIDManager::SignedIn);
  OpenSettings();
  Do("tap signIn; wait Splash");
  ASSERT_TRUE(ReachesHome());
  EXPECT_EQ(UDIDManager::AUID(), account);
  EXPECT_TRUE(UDIDManager::SignedIn);
}

TEST_F(Settings, TellTheServerWhetherNotificationsMayCome) {
  using enum Services::Permission;
  Platform platform;
  SetOutsideServices(&platform);
  const struct {
    int choice;
    Services::Permission permission;
    const char* token;  // null: nothing is told
  } cases[] = {{PushManager::NotDetermined, Authorized, nullptr},
               {PushManager::Authorized, Authorized, "token"},
               {PushManager::Authorized, Denied, nullptr},
               {PushManager::Denied, Authorized, "token"},
               {PushManager::Denied, NotDetermined, ""}};
  constexpr auto kPath = "/common/push/token";
  size_t told = 0;
  for (const auto& c : cases) {
    PushManager::Enable = c.choice;
    PlayerPrefsSaveManager::Save();
    platform.permission = c.permission;
    End();
    Run();
    ASSERT_TRUE(ReachesHome());
    told += c.token != nullptr;
    EXPECT_TRUE(FramesUntil([&] { return server.Served(kPath).size() == told; })) << &c - cases;
    if (c.token) EXPECT_EQ(Last(kPath).body["token"], Json(c.token)) << &c - cases;
    if (c.token) EXPECT_EQ(Last(kPath).body["enabled"], Json(c.choice)) << &c - cases;
  }
  platform.permission = Denied;
  PushManager::SetEnable(true);
  EXPECT_EQ(platform.calls, std::vector<std::string>{"settings"});
}

// The song of the day asks, and again after two days.
TEST_F(Settings, AskWhetherNotificationsMayCome) {
  Platform platform;
  SetOutsideServices(&platform);
  ASSERT_TRUE(ReachesHome());
  const auto close_song = [] { Do("tap FreeSongButton; tap FreeSongDialog/closeButton; gone FreeSongDialog"); };
  close_song();
  Do("tap ConfirmTipsDialog/cancelButton; gone ConfirmTipsDialog");
  close_song();
  EXPECT_FALSE(FindVisible("ConfirmTipsDialog"));
  const auto now = AppState::ServerTime;
  const Scope as_before([=] { AppState::ServerTime = now; });
  AppState::ServerTime = [=] { return now() + 49 * devserver::kHour; };
  close_song();
  Do("tap ConfirmTipsDialog/doneButton; gone ConfirmTipsDialog");
  EXPECT_TRUE(PushManager::GetEnable());
}

TEST_F(Settings, FollowATappedNotificationOnce) {
  Platform platform;
  SetOutsideServices(&platform);
  ASSERT_TRUE(ReachesHome());
  platform.link = "local://song?sid=neon_tide-1";
  PauseApp(true);
  PauseApp(false);
  Do("tap LinkedSongDialog/cancelButton; gone LinkedSongDialog");
  PauseApp(true);
  PauseApp(false);
  Frames(30);
  EXPECT_FALSE(FindVisible("LinkedSongDialog"));
}

TEST_F(Settings, AskOnceForAReviewAfterSongsThatWentWell) {
  Platform platform;
  SetOutsideServices(&platform);
  for (const float progress : {100.f, 100.f, 100.f, 100.f, 20.f, 90.f, 100.f}) {
    StoreReview::CountPlay(progress);
    StoreReview::AskIfDue();
    if (progress == 20) EXPECT_TRUE(platform.calls.empty());
  }
  EXPECT_EQ(platform.calls, std::vector<std::string>{"review"});
}

TEST_F(Settings, SendALetter) {
  OpenSettings();
  Do("tap feedback; type letter Louder!; tap FeedbackDialog/doneButton; gone FeedbackDialog");
  EXPECT_EQ(Last("/common/feedback").body["content"], Json("Louder!"));
  Do("tap SettingsDialog/closeButton; gone SettingsDialog");
  EXPECT_TRUE(FollowLink("local://feedback?need_close=true").need_close);
  Do("tap FeedbackDialog/closeButton; gone FeedbackDialog");
}

TEST_F(Settings, ShowAMessageOfTheServerOnce) {
  Set("prompt", Json::Object{{"id", "1"}, {"title", "Tonight"}, {"message", "The harbour is rebuilt."}});
  ASSERT_TRUE(ReachesHome());
  Do("tap SimpleAlertDialog/doneButton; gone SimpleAlertDialog");
}

}  // namespace
}  // namespace game
