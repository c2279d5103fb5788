#include "shell/app_status.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/hint_tags.h"
#include "foundation/preferences.h"
#include "net/app_dynamic_config_manager.h"
#include "net/app_run_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kRefreshInterval = 10;  // seconds

void SaveAll() {
  Guarded(HintTagHelper::Save);
  PlayerPrefsSaveManager::Save();
}

}  // namespace

void AppStatus::Paused(bool paused) {
  AppRunHelper::IsInBackground = paused;
  if (!paused) return Resume();
  AppEvents::Pause();
  if (UDIDManager::IsReady()) AppRunHelper::TryMarkEnterBackTime();
  ADHelper::IsADShowingWhenEnterBack = ADHelper::IsADShowing();
  SaveAll();
}

void AppStatus::Resume() {
  AppEvents::Resume();
  Refresh();
  ShowAd();
}

void AppStatus::Refresh() {
  const double now = MachineTime();
  if (!UDIDManager::IsReady() || (refreshed_ >= 0 && now - refreshed_ <= kRefreshInterval)) return;
  refreshed_ = now;
  AppDynamicConfigManager::DidFinishLaunch();
  UserInfoManager::Instance().LoadFetchAsync();
  TimeCorrectionManager::Fetch();
}

// Never into a play, nor into a room where others wait; nor after one that was itself the reason for the pause.
void AppStatus::ShowAd() {
  if (std::exchange(ADHelper::IsADShowingWhenEnterBack, false)) return;
  if (SceneHelper::IsInScene("Splash") || AppState::Game == GameLocation::PlayRoom) return;
  if (!ADHelper::IsHotOpenADEnable() || !ADHelper::CanShowOpenAds("hot")) return;
  if (FactsOf(AppState::App).others_wait) return;
  Tracker::Send("v2_ad_open_hot_ad_open_show", "ad_open_encount");
  ADHelper::TryShow(ADPlacement::open);
}

void AppStatus::Quitting() {
  Tracker::SendBoth("app_lifecycle", "terminate");
  AppEvents::Quit();
  SaveAll();
}

}  // namespace game
