#include "shell/push.h"

#include "foundation/app_state.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "net/platform_services.h"
#include "platform/system/services.h"
#include "shell/boot.h"
#include "shell/settings/settings.h"
#include "telemetry/server_log_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using Permission = Services::Permission;

constexpr int kReports = 6, kTokens = 3;               // attempts
constexpr int64_t kTwoDays = 2 * 24 * 60 * 60 * 1000;  // ms

const PlayerPrefNormalLong declined{"last_request_time", 0};  // server time, ms

const Setting kNotify{"notify", 40, "settings_notify", PushManager::GetEnable, PushManager::SetEnable, [] {
                        return OutsideServices().HasPush();
                      }};

// The server keeps the token with the switch as it stands then.
Task<> ReportToken(std::string token) {
  for (int failed = 0; failed < kReports; ++failed) {
    if (failed > 0) co_await UnscaledDelay((failed - 1) * 10000 + 2000);
    try {
      const Json body = Json::Object{{"token", token}, {"enabled", PushManager::Enable.Get()}};
      const auto reply = co_await NetworkHelper::SimplePostRequestAsync<Json>("/common/push/token", {}, body);
      reply.ThrowIfRefused();
      co_return;
    } catch (const std::exception&) {
      continue;
    }
  }
}

Task<> FetchToken() {
  for (int failed = 0; failed < kTokens; ++failed) {
    if (failed > 0) co_await UnscaledDelay(failed * 8000);
    try {
      ReportToken(co_await OutsideServices().PushToken());
      co_return;
    } catch (const std::exception&) {
      continue;
    }
  }
}

void FollowTapped() {
  static std::string last;
  const std::string link = OutsideServices().TappedLink();
  if (!link.starts_with("local:") || link == std::exchange(last, link)) return;
  Tracker::Send("sv_push", "perform", {{"open_url", link}, {"refer", link}});
  LogEvent event = LogEvent::Create("push", "perform");
  event.openURL = link;
  ServerLogManager::Log(std::move(event));
  PushManager::Opened(link);
}
const Scope kReturn = AppEvents::Resume.On(50, FollowTapped);

Task<> Begin() {
  co_await PlatformServicesHelper::WaitInitFinish();
  if (!PlatformServicesHelper::IsAvailable()) co_return;
  FollowTapped();
  const int choice = PushManager::Enable;
  if (choice == PushManager::NotDetermined) co_return;
  if (OutsideServices().PushPermission() == Permission::Authorized) FetchToken();
  else if (choice == PushManager::Denied) ReportToken("");
}
const BootStep kBegin(BootPhase::Known, [] {
  Begin();
  return Task<>();
});

Task<> Ask() {
  const auto tell = [](const char* label) { Tracker::Send("v2_app_notification_permission_window", label); };
  tell("show");
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogManager::GetDialog<ConfirmTipsDialog>();
  dialog->DoNotDismissWhenLoading = true;  // the player may have gone on to a song
  dialog->SetTitle(I18N::Text("push_offer"));
  dialog->SetMessage(I18N::Text("push_offer_message"));
  dialog->doneButton.SetClick([=] {
    *agreed = true;
    dialog->DismissWithCancelSE();
  });
  dialog->cancelButton.SetClick([=] { dialog->DismissWithCancelSE(); });
  dialog->ShowWithCancel(I18N::Text("push_offer_yes"), I18N::Text("not_now"));
  co_await dialog->WaitForDismiss();
  tell(*agreed ? "yes" : "no");
  if (*agreed) PushManager::SetEnable(true);
  else declined = AppState::ServerTime();
}

}  // namespace

void PushManager::Offer() {
  const int64_t pause = AppConfigManager::TryGetLongValue("last_request_time", kTwoDays);
  if (OutsideServices().HasPush() && Enable == NotDetermined && AppState::ServerTime() - declined > pause) Ask();
}

// The server hears of a switch that was turned on at the next start.
void PushManager::SetEnable(bool enable) {
  Enable = enable ? Authorized : Denied;
  PlayerPrefsSaveManager::Save();
  if (!enable) FetchToken();
  else if (OutsideServices().PushPermission() == Permission::Denied) OutsideServices().OpenNotificationSettings();
  else OutsideServices().AskForPush();
}

}  // namespace game
