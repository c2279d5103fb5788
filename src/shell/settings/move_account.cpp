// An account moves to another device: the old one gives out a word, the new one takes it, by hand or by a link
// "local://account?transfer_id=...". The server moves the account when the game starts anew with the word.

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "foundation/toast.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "platform/system/device.h"
#include "platform/ui/controls.h"
#include "shell/links.h"
#include "shell/login_manager.h"
#include "shell/places.h"
#include "shell/settings/settings.h"

namespace game {
namespace {

struct Transfer {
  std::string id;
  int64_t expiration = 0;  // ms
  void Json(JsonFields& f) { f("transfer_id", id)("expiration", expiration); }
};

// As people type it: small letters, blanks around it.
std::string Tidy(std::string word) {
  std::erase(word, ' ');
  std::ranges::transform(word, word.begin(),
                         [](char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 32) : letter; });
  return word;
}

// True when the player went to the other account. It takes the place of the one that plays here.
Task<bool> TakeOver(std::string word) {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogManager::GetDialog<ConfirmTipsDialog>();
  dialog->SetTitle(I18N::Text("move_sure"));
  dialog->SetMessage(I18N::Text("move_replaces"));
  dialog->doneButton.SetClick([=] {
    *agreed = true;
    dialog->DismissWithOKSE();
  });
  dialog->cancelButton.SetClick([=] { dialog->DismissWithCancelSE(); });
  dialog->ShowWithCancel(I18N::Text("move_take"), I18N::Text("not_now"));
  co_await dialog->WaitForDismiss();
  if (!*agreed) co_return false;
  co_await LoginManager::Settle();
  LoginManager::SwitchTo({.TransferID = word});
  co_return true;
}

class MoveAccountDialog : public BaseDialog {
  void Created() override;
  Task<> ShowWord();

  Text word = ui("word");
  TimeLeft left = ui("left");
  Button copy = ui("copy");
  TextInput other = ui("other");
  Button take = ui("take");
};

void MoveAccountDialog::Created() {
  SetTitle(I18N::Text("move_title"));
  SetMessage(I18N::Text("move_message"));
  doneButton.SetCaption(I18N::Text("move_show"));
  cancelButton.SetActive(false);
  doneButton.SetTask([this] { return ShowWord(); });
  copy.OnClick([this] {
    platform::SetClipboard(word.Get());
    ToastManager::Show(I18N::Text("settings_copied"));
  });
  take.SetClickable(false);
  take.OnClick([this] { TakeOver(Tidy(other.Get())); });
  other.OnChange([this](const std::string& text) { take.SetClickable(!Tidy(text).empty()); });
}

Task<> MoveAccountDialog::ShowWord() {
  const auto given = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] {
    return NetworkHelper::TrySimplePostRequestAsync<Transfer>("/korvandel/user/transfer", {}, Json::Object{});
  });
  if (!given) co_return;
  word = given->id;
  left.Until(given->expiration, TextKey("move_left"), TextKey("move_over"));
  copy.SetActive(true);
  doneButton.Parent().SetActive(false);
}

// --- what comes at the start ---

std::string LinkedWord() { return QueryOf(Links::AtLaunch)["transfer_id"]; }

const Popup kLinked(Popup::Home, -5,
                    {.due = [] { return !LinkedWord().empty(); },
                     .show = []() -> Task<bool> {
                       const std::string word = LinkedWord();
                       Links::AtLaunch = "";
                       co_return !co_await TakeOver(word);
                     }});

// A word that was too old, or used already, has changed nothing.
Task<bool> TellFailure() {
  const std::string help = AppConfigManager::TryGetValue("transfer_error_guide_link").String();
  auto* alert = DialogTool::CreateAlertDialog({.title = I18N::Text("move_failed"),
                                               .message = I18N::Text("move_failed_message"),
                                               .doneText = I18N::Text(help.empty() ? "ok" : "move_help"),
                                               .doneAction = [=] {
                                                 if (!help.empty()) platform::OpenAddress(help);
                                               }});
  alert->Show();
  co_await alert->WaitForDismiss();
  co_return true;
}

std::optional<Json> moved;  // what the server told about it
const Popup kMoved(Popup::Home, -4,
                   {.due = [] { return (moved = UDIDManager::TryConsumeTransferInfo()).has_value(); },
                    .show = []() -> Task<bool> {
                      if (!(*moved)["transferred"].Bool(true)) co_return co_await TellFailure();
                      ToastManager::Show(I18N::Text("move_done"));
                      co_return true;
                    }});

}  // namespace

void ShowMoveAccount() { DialogManager::GetDialog<MoveAccountDialog>()->ShowWithOKSE(); }

}  // namespace game
