#include "shell/app_status.h"

#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/notifications.h"
#include "foundation/preferences.h"
#include "net/app_dynamic_config_manager.h"
#include "net/app_run_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "shell/user_info_manager.h"

namespace game {
namespace {

constexpr double kRefreshInterval = 10;  // seconds

void SaveAll() {
  Guarded(HintTagHelper::Save);
  Guarded(PlayerPrefsSaveManager::Save);
}

}  // namespace

void AppStatus::Paused(bool paused) {
  AppRunHelper::IsInBackground = paused;
  if (!paused) return Resume();
  NotificationCenter::ApplicationDidEnterBackground();
  AppEvents::Pause();
  if (UDIDManager::IsReady()) AppRunHelper::TryMarkEnterBackTime();
  SaveAll();
}

void AppStatus::Resume() {
  NotificationCenter::ApplicationDidEnterForeground();
  AppEvents::Resume();
  const double now = MachineTime();
  if (!UDIDManager::IsReady() || (refreshed_ >= 0 && now - refreshed_ <= kRefreshInterval)) return;
  refreshed_ = now;
  AppDynamicConfigManager::DidFinishLaunch();
  UserInfoManager::Instance().LoadFetchAsync();
  TimeCorrectionManager::Fetch();
}

void AppStatus::Quitting() {
  AppEvents::Quit();
  SaveAll();
}

}  // namespace game
