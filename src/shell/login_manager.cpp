#include "shell/login_manager.h"

#include <map>

#include "foundation/app_state.h"
#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/scopes.h"
#include "foundation/singleton_mono.h"
#include "foundation/sounds.h"
#include "net/cookie_helper.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/system/services.h"
#include "shell/scene_helper.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {

constexpr int kAboveOtherDialogs = 10000;

class SignedOutDialog : public BaseDialog {  // its own, so that no alert takes its place
  const Scope above_mask_ = HoldBackLoadingMask();
};

const Scope kRefused =
    AppEvents::LoginRefused.On(0, [] { LoginManager::Instance().ShowLoginInvalidDialogWithCleanAUID(); });

struct LoginReply {
  std::string Auid;
  void Json(JsonFields& f) { f("auid", Auid); }
};

Task<std::string> FetchAccount(std::string path, Json body) {
  const auto given = co_await NetworkHelper::TrySimplePostRequestAsync<LoginReply>(path, {}, body);
  if (given.Auid.empty()) throw NoResponseException("the server gave no account");
  co_return given.Auid;
}
// None when the player gave up.
Task<std::optional<std::string>> AskForAccount(std::string path, Json body) {
  return ExceptionHelper::ManualRetryWithServerExceptionHandling([=] { return FetchAccount(path, body); });
}

void GoOnAs(const std::string& account, int platform) {
  UDIDManager::SignedIn = platform >= 0;
  UDIDManager::SignInPlatform = platform;
  PlayerPrefsSaveManager::Save();
  if (account == UDIDManager::AUID()) return;
  LoginManager::SwitchTo({.Auid = account});
}

Task<> LeaveBy(std::string path) {
  co_await LoginManager::Settle();
  const auto account = co_await AskForAccount(path, Json::Object{});
  if (!account) co_return;
  OutsideServices().SignOut();
  GoOnAs(*account, -1);
}

}  // namespace

void LoginManager::ShowLoginInvalidDialogWithCleanAUID() {
  if (UDIDManager::AUID().empty()) return;  // what was still under way asks as nobody
  if (std::exchange(IsLoginInvalidDialogShown, true)) return;
  Report::Event("login", "signout_by_errorcode", Json::Object{{"platform", UDIDManager::SignInPlatform.Get()}}, "");
  Settle();
  Report::UploadLog(false);
  CleanLoginStatus();
  UDIDManager::CleanAUID();
  AppEvents::AccountSwitch();
  auto* notice = DialogManager::GetDialog<SignedOutDialog>();
  notice->SetTitle(I18N::Text("tips"));
  notice->SetMessage(I18N::Text("pwik_login_expire"));
  notice->DoNotDismissWhenLoading = true;
  for (const Button& button : {notice->cancelButton, notice->closeButton}) button.SetActive(false);
  notice->doneButton.SetClick([notice] { notice->DismissWithOKSE(); });
  notice->OnReleaseAction([] {
    LoginManager::Instance().IsLoginInvalidDialogShown = false;
    if (DialogManager::IsDialogShowing<SimpleAlertDialog>())  // who asked has shown the refusal, too
      DialogManager::GetDialog<SimpleAlertDialog>()->Dismiss();
    RestartApp();
  });
  notice->object.MakeCanvas(kAboveOtherDialogs);
  notice->Show();
}

// The platform's own screen comes up in between, which is no reason for an advertisement.
Task<> LoginManager::SignIn() {
  ADHelper::CloseHotOpenAD();
  const Scope back(ADHelper::ReOpenHotOpenAD);
  const Services::SignedIn player = co_await OutsideServices().SignIn();
  if (player.proof.empty()) co_return;
  co_await Settle();
  const auto account = co_await AskForAccount("/korvandel/user/login",
                                              Json::Object{{"login_type", player.platform}, {"token", player.proof}});
  if (account) GoOnAs(*account, player.platform);
}
Task<> LoginManager::SignOut() { return LeaveBy("/korvandel/user/logout"); }
Task<> LoginManager::DeleteAccount() { return LeaveBy("/korvandel/user/delete"); }

void LoginManager::CleanLoginStatus() {
  OutsideServices().SignOut();
  CookieHelper::ClearCookies();
  UDIDManager::SignedIn = false;
  UDIDManager::SignInPlatform = -1;
}

void LoginManager::RestartApp() {
  DialogManager::DismissAllDialog();
  PlayerPrefsSaveManager::Save();          // the first screen reads the stored values again
  Object(&SceneRoot()).DestroyChildren();  // or the old scene would make its managers anew
  SingletonHelper::DestroyAllInstance();
  SingletonMonoHelper::DestroyAllInstance();
  AppState::Season = nullptr;
  AppState::Guild = nullptr;
  ADHelper::ReOpenHotOpenAD();
  SceneHelper::ShowSplash();
}

void LoginManager::SwitchTo(const SwitchAccountInfo& other) {
  using Store = PlayerPrefsSaveManager;
  std::map<std::string, int> switches;
  for (const SettingItem item : {SettingItem::Voice, SettingItem::Effect, SettingItem::Shake})
    if (const std::string key = SoundManager::SettingKeyStr(item); Store::HasIntKey(key))
      switches[key] = Store::GetInt(key);
  UDIDManager::UpdateUser(other);
  for (const auto& [key, on] : switches) Store::SetInt(key, on);
  RestartApp();
}

}  // namespace game
