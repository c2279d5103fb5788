// Sound, name, account and help, behind the wheel at home.

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "foundation/toast.h"
#include "foundation/utilities.h"
#include "net/app_config_manager.h"
#include "net/udid_manager.h"
#include "platform/system/device.h"
#include "platform/system/services.h"
#include "platform/tree/tween.h"
#include "platform/ui/controls.h"
#include "shell/login_manager.h"
#include "shell/places.h"
#include "shell/settings/settings.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/players.h"

namespace game {
namespace {

constexpr ConfigKey<bool> kFeedback{"common_feedback_enable", true};  // else players write a mail
constexpr ConfigKey<int> kDaysToDeletion{"delete_user_remain_days", 7};

int64_t TimeToDeletion() {  // ms
  constexpr int64_t kDay = 24 * 60 * 60 * 1000;
  return AppConfigManager::TryGetLongValue("delete_user_remain_ms", kDaysToDeletion() * kDay);
}

class SettingSwitch : public View {  // the whole row is the switch: its knob slides
 public:
  void Follow(const Setting& setting) {
    object.SetName(setting.key);
    MakeLayout("SettingIcon_" + setting.key, icon);
    caption = I18N::Text(setting.text);
    const bool on = setting.on();
    toggle.SetQuietly(on);
    knob.SetPosition({Place(on), 0});
    lit.SetAlpha(on ? 1 : 0);
    toggle.OnChange([this, change = setting.change](bool now) {
      MoveXTo(knob, Place(now), 0.14, Ease::OutCubic);
      FadeTo(lit, now ? 1 : 0, 0.14);
      change(now);
    });
  }

 private:
  static float Place(bool on) { return on ? 28 : -28; }
  Toggle toggle = ui("toggle");
  Text caption = ui("caption");
  Object icon = ui("icon"), lit = ui("lit"), knob = ui("knob");
};

template <SettingItem item>
bool SoundOn() {
  return SoundManager::IsEnableForType(item);
}
template <SettingItem item>
void SwitchSound(bool on) {
  PlayerPrefsSaveManager::SetInt(SoundManager::SettingKeyStr(item), on);
  PlayerPrefsSaveManager::Save();
  SoundManager::SetMixerBySettings();
  if (item == SettingItem::Voice && on) SoundManager::Instance().PlayBGM();
  if (item == SettingItem::Voice && !on) SoundManager::Instance().StopBGM();
  if (item == SettingItem::Shake && on) Vibrate();
}
const Setting kMusic{"music", 10, "settings_music", SoundOn<SettingItem::Voice>, SwitchSound<SettingItem::Voice>};
const Setting kEffects{"effects", 20, "settings_effects", SoundOn<SettingItem::Effect>,
                       SwitchSound<SettingItem::Effect>};
const Setting kShake{"shake", 30, "settings_shake", SoundOn<SettingItem::Shake>, SwitchSound<SettingItem::Shake>};

Task<> DeleteAccount() {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogManager::GetDialog<ConfirmTipsDialog>();
  const std::string wait = TimeHelper::GetRemainingTimeString(TimeToDeletion()).value_or("");
  dialog->SetTitle(I18N::Text("settings_delete_sure"));
  dialog->doneButton.SetGraphicColor(StyleColor("warn"));  // no key presses it by the way
  dialog->SetMessage(I18N::TextWithArgs("settings_delete_message", {wait}));
  dialog->doneButton.SetClick([=] {
    *agreed = true;
    dialog->DismissWithOKSE();
  });
  dialog->cancelButton.SetClick([=] { dialog->DismissWithCancelSE(); });
  dialog->ShowWithCancel(I18N::Text("settings_delete"), I18N::Text("settings_keep"));
  co_await dialog->WaitForDismiss();
  if (*agreed) co_await LoginManager::DeleteAccount();
}

class SettingsDialog : public BaseDialog {
  void Created() override;
  Task<> Follow(Task<> change);  // of the account
  void ShowAccount();

  Object switches = ui("switches");
  Text id = ui("id"), version = ui("version");
  TimeLeft deletion = ui("deletion");
  Button changeName = ui("changeName"), copyId = ui("copyId");
  Button signIn = ui("signIn"), signOut = ui("signOut"), remove = ui("remove");
  Button move = ui("move"), feedback = ui("feedback");
};

void SettingsDialog::Created() {
  std::map<int, const Setting*> settings;
  for (const auto& [name, setting] : Setting::All()) settings[setting->place] = setting;
  for (const auto& [place, setting] : settings)
    if (setting->there()) Open<SettingSwitch>(switches)->Follow(*setting);

  Open<NameBox>(ui("name"))->FollowSelf();
  const std::string player = UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
  id = player;
  copyId.OnClick([=] {
    platform::SetClipboard(player);
    ToastManager::Show(I18N::Text("settings_copied"));
  });
  OpenAddOns(AddOn::Settings, ui("more"));
  version = Device().product_name + " " + Device().version;

  changeName.OnClick(ShowChangeName);
  move.OnClick(ShowMoveAccount);
  signIn.SetTask([this]() { return Follow(LoginManager::SignIn()); });
  signOut.SetTask([this]() { return Follow(LoginManager::SignOut()); });
  remove.SetTask([this]() { return Follow(DeleteAccount()); });
  feedback.OnClick([] { kFeedback() ? ShowFeedback() : MailFeedback(); });
  ShowAccount();
}

Task<> SettingsDialog::Follow(Task<> change) {
  co_await change;
  ShowAccount();
}

void SettingsDialog::ShowAccount() {
  const bool signed_in = UDIDManager::SignedIn;
  const UserModel* user = UserProfileManager::Instance().User();
  const int64_t end = user ? user->accountExpiration : -1;
  signIn.SetActive(OutsideServices().HasSignIn() && !signed_in);
  signOut.SetActive(signed_in);
  remove.SetActive(signed_in && end <= 0);
  deletion.SetActive(end > 0);
  if (end > 0) deletion.Until(end, TextKey("settings_deleted_in"));
}

const Install kSettings([] { Prompt::Settings = [] { DialogManager::GetDialog<SettingsDialog>()->ShowWithOKSE(); }; });

}  // namespace
}  // namespace game
