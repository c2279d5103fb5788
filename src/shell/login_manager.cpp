#include "shell/login_manager.h"

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/singleton_mono.h"
#include "net/cookie_helper.h"
#include "net/udid_manager.h"
#include "shell/scene_helper.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {

constexpr int kAboveOtherDialogs = 10000;
const Scope kRefused = AppEvents::LoginRefused.On(0, [] { LoginManager::Instance().ShowLoginInvalidDialogWithCleanAUID(); });

}  // namespace

void LoginManager::ShowLoginInvalidDialogWithCleanAUID() {
  if (std::exchange(IsLoginInvalidDialogShown, true)) return;
  Report::Event("login", "signout_by_errorcode", Json::Object{{"platform", UDIDManager::SignInPlatform.Get()}});
  Report::UploadLog(false);
  CleanLoginStatus();
  UDIDManager::CleanAUID();
  auto* alert = DialogTool::CreateAlertDialog({.message = I18N::Text("pwik_login_expire")});
  alert->OnReleaseAction([] {  // also when another alert has taken its window meanwhile
    LoginManager::Instance().IsLoginInvalidDialogShown = false;
    RestartApp();
  });
  alert->object.MakeCanvas(kAboveOtherDialogs);
  alert->Show();
}

void LoginManager::CleanLoginStatus() {
  CookieHelper::ClearCookies();
  UDIDManager::SignedIn = false;
  UDIDManager::SignInPlatform = -1;
}

void LoginManager::RestartApp() {
  DialogManager::DismissAllDialog();
  PlayerPrefsSaveManager::Save();             // the first screen reads the stored values again
  Object(&SceneRoot()).DestroyChildren();     // or the old scene would make its managers anew
  SingletonHelper::DestroyAllInstance();
  SingletonMonoHelper::DestroyAllInstance();
  ADHelper::ReOpenHotOpenAD();
  SceneHelper::ShowSplash();
}

}  // namespace game
