/*
 * Checks which parts of an account survive a failed request, a sign-out, a change of user and a
 * restart. UDIDManager fetches the ids, CookieHelper holds the cookie, and both are compared
 * before and after the preferences are read again. The tests share the server and the emptied
 * preferences that LocalGame sets up.
 */
#include "foundation/app_state.h"
#include "foundation/exceptions.h"
#include "local_game.h"
#include "net/app_run_helper.h"
#include "net/cookie_helper.h"
#include "net/udid_manager.h"
#include "platform/data/preferences.h"

namespace game {
namespace {

class Accounts : public LocalGame {
 protected:
  // Reads the preferences anew in place of a real restart, so the checks after it see what was
  // stored.
  static void Restart() {
    ReopenPrefs();
    PlayerPrefsSaveManager::ReadData();
  }
};

TEST_F(Accounts, GetTheirIdsInAtMostThreeAttempts) {
  server.Fail(ApiPaths::UDID, {.times = 2, .code = 50});
  Await(UDIDManager::TryFetchAsync());
  EXPECT_TRUE(UDIDManager::IsReady());
  EXPECT_EQ(server.Served(ApiPaths::UDID).size(), 3u);
  Await(UDIDManager::TryFetchAsync());  // nothing is missing
  EXPECT_EQ(server.Served(ApiPaths::UDID).size(), 3u);

  PlayerPrefsSaveManager::DeleteAll();
  // Zero times means that the failure doesn't wear off. Three more attempts are made before the
  // error comes out: 3 + 3 = 6.
  server.Fail(ApiPaths::UDID, {.times = 0, .code = 41});
  EXPECT_THROW(Await(UDIDManager::TryFetchAsync()), ServerException);
  EXPECT_EQ(server.Served(ApiPaths::UDID).size(), 6u);
  EXPECT_FALSE(UDIDManager::IsReady());
}

TEST_F(Accounts, StaySignedOutAfterTheRestart) {
  Await(UDIDManager::TryFetchAsync());
  // The signed-in state is saved first and nothing is saved explicitly after the sign-out, so the
  // clearing has to reach the disk by itself.
  PlayerPrefsSaveManager::Save();
  CookieHelper::ClearCookies();
  UDIDManager::CleanAUID();
  Restart();
  EXPECT_EQ(UDIDManager::AUID(), "");
  EXPECT_EQ(CookieHelper::GetCookie(), "");
  EXPECT_NE(UDIDManager::UDID(), "");
}

TEST_F(Accounts, KeepWhatBelongsToTheDeviceWhenTheyChange) {
  Await(UDIDManager::TryFetchAsync());
  const std::string device = UDIDManager::UDID(), cookie = CookieHelper::GetCookie();
  AppRunHelper::SetFirstLaunchTime(1700000000123);
  PlayerPrefsSaveManager::SetInt("level", 7);
  int switches = 0;
  const Scope left = AppEvents::AccountSwitch.On(0, [&] { ++switches; });

  // An update without ids changes nothing and isn't a switch; the two switches counted below come
  // from the other two updates.
  UDIDManager::UpdateUser({});
  EXPECT_EQ(PlayerPrefsSaveManager::GetInt("level"), 7);
  UDIDManager::UpdateUser({.Auid = "other"});
  Restart();
  EXPECT_EQ(UDIDManager::AUID(), "other");
  EXPECT_EQ(UDIDManager::UDID(), device);
  EXPECT_EQ(CookieHelper::GetCookie(), cookie);
  EXPECT_EQ(AppRunHelper::FirstLaunchTime(), 1700000000123);
  EXPECT_EQ(PlayerPrefsSaveManager::GetInt("level"), 0);

  // A transfer also drops the cookie and the ids. The transfer id must outlast the restart, as the
  // next fetch sends it.
  UDIDManager::UpdateUser({.TransferID = "t1"});
  Restart();
  EXPECT_EQ(switches, 2);
  EXPECT_EQ(CookieHelper::GetCookie(), "");
  EXPECT_FALSE(UDIDManager::IsReady());
  Await(UDIDManager::TryFetchAsync());
  EXPECT_EQ(Last(ApiPaths::UDID).Query("transfer_id"), "t1");
}

}  // namespace
}  // namespace game
