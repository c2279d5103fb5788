#include "foundation/dialog_tool.h"

#include "foundation/app_state.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "foundation/scopes.h"
#include "platform/net/http.h"

namespace game {
namespace {

std::string Or(std::string text, const char* key) { return text.empty() ? I18N::Text(key) : std::move(text); }

class AboveLoadingMask : public Component {
  void Shown() override { held_ = HoldBackLoadingMask(); }
  void Hidden() override { held_ = Scope(); }
  Scope held_;
};

using Dismissal = void (BaseDialog::*)();
constexpr Dismissal kOK = &BaseDialog::DismissWithOKSE, kCancel = &BaseDialog::DismissWithCancelSE;

// One action in place of all that a former filling left there.
void Fill(BaseDialog* dialog, const Button& button, const std::string& caption, Dismissal dismiss,
          std::function<void()> then = {}, bool shown = true) {
  button.SetActive(shown);
  button.SetCaption(caption);
  button.SetClick([=] {
    (dialog->*dismiss)();
    if (then) then();
  });
}

std::string PenaltyText(const WSCommonErrorModel& error) {
  std::string text = I18N::Text("vs_suspension_penalty") + "\n";
  const int64_t seconds = error.Extra ? (error.Extra->MaturityTime - AppState::ServerTime()) / 1000 : 0;
  if (seconds < 1) return text;
  char left[32];
  std::snprintf(left, sizeof(left), "%02lld:%02lld", static_cast<long long>(seconds / 60),
                static_cast<long long>(seconds % 60));
  return text + I18N::TextWithArgs("vs_suspension_penalty_ts", {left});
}

std::string RoomErrorText(const std::optional<WSCommonErrorModel>& error) {
  const int code = error ? static_cast<int>(error->ErrCode) : 0;
  switch (code) {
    case 1: return I18N::Text("vs_room_has_left");
    case 3: return I18N::Text("vs_room_not_exist");
    case 4: return I18N::Text("vs_room_is_playing");
    case 11: return I18N::Text("vs_start_game_fail");
    case 18: return PenaltyText(*error);
    default: return I18N::Text("vs_network_error") + (code == 0 ? "" : " code:" + std::to_string(code));
  }
}

void FillError(ErrorDialog* dialog, const std::string& message, ErrorOptions options) {
  DialogManager::Raise(dialog);
  dialog->object.GetOrAdd<AboveLoadingMask>();
  dialog->SetTitle(options.title ? *options.title : I18N::Text("tips"));
  dialog->SetMessage(message);
  dialog->DoNotDismissWhenLoading = false;
  Fill(dialog, dialog->doneButton,
       options.doneText ? *options.doneText : I18N::Text(options.doneAction ? TextKey("retry") : TextKey("ok")), kOK,
       options.doneAction);
  Fill(dialog, dialog->cancelButton, Or(options.cancelText, "cancel"), kCancel, options.cancelAction,
       !options.cancelText.empty() || options.cancelAction);
  Fill(dialog, dialog->closeButton, "", kCancel, options.cancelAction);
}

Task<bool> AskForRetry(std::exception_ptr error) {
  auto retry = std::make_shared<bool>(true);                          // also when the dialog is dismissed from outside
  auto* dialog = DialogManager::GetIndependentDialog<ErrorDialog>();  // several may ask at once
  FillError(dialog, DialogTool::ErrorText(error, true),
            {.doneAction = [] {}, .cancelAction = [retry] { *retry = false; }});
  dialog->Show();
  co_await dialog->WaitForDismiss();
  co_return *retry;
}

const Install kPrompts([] {
  Prompt::Retry = AskForRetry;
  Prompt::Alert = [](std::string message) { DialogTool::CreateAlertDialog({.message = message})->Show(); };
  Prompt::LoadingMask = LoadingDialogDisplayScope;
});

}  // namespace

void ConfirmTipsDialog::ShowWithClose(std::string_view confirm) {
  doneButton.SetCaption(confirm);
  closeButton.SetActive(true);
  cancelButton.SetActive(false);
  Show();
}
void ConfirmTipsDialog::ShowWithCancel(std::string_view confirm, std::string_view cancel) {
  doneButton.SetCaption(confirm);
  cancelButton.SetCaption(cancel);
  closeButton.SetActive(false);
  cancelButton.SetActive(true);
  Show();
}

void ConfirmPurchaseDialog::Init(std::string_view tips, std::function<void()> confirm, std::function<void()> cancel) {
  SetMessage(tips);
  const auto run = [](std::function<void()> action) {
    return [=] {
      if (action) action();
    };
  };
  doneButton.SetClick(run(std::move(confirm)));
  for (const Button& button : {cancelButton, closeButton}) button.SetClick(run(cancel));
}

SimpleAlertDialog* DialogTool::CreateAlertDialog(AlertOptions options) {
  auto* dialog = DialogManager::GetDialog<SimpleAlertDialog>();
  DialogManager::Raise(dialog);
  dialog->object.GetOrAdd<AboveLoadingMask>();
  dialog->ADIcon.SetActive(false);
  dialog->SetTitle(Or(options.title, "tips"));
  const bool silent = options.title.empty() && options.message.empty();  // the server has sent no words
  dialog->SetMessage(silent ? I18N::Text("server_error_invalid_data") : options.message);
  dialog->DoNotDismissWhenLoading = options.doneText.empty();
  dialog->doneButton.SetBack(!options.showCancel && !options.showClose);
  Fill(dialog, dialog->doneButton, Or(options.doneText, "ok"), kOK, options.doneAction);
  Fill(dialog, dialog->cancelButton, Or(options.cancelText, "cancel"), kCancel, options.cancelAction,
       options.showCancel);
  Fill(dialog, dialog->closeButton, "", kCancel, {}, options.showClose);
  return dialog;
}

void DialogTool::ShowRules(std::string rules) {
  CreateAlertDialog({.title = I18N::Text("board_rules"), .message = std::move(rules)})->ShowWithOKSE();
}

Task<bool> DialogTool::Ask(AlertOptions question) {
  const auto agreed = std::make_shared<bool>(false);
  question.showCancel = true;
  question.doneAction = [agreed] { *agreed = true; };
  auto* dialog = CreateAlertDialog(std::move(question));
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *agreed;
}

ErrorDialog* DialogTool::CreateErrorDialog(const std::string& message, ErrorOptions options) {
  auto* dialog = DialogManager::GetDialog<ErrorDialog>();
  FillError(dialog, message, std::move(options));
  return dialog;
}

ErrorDialog* DialogTool::CreateErrorDialog(std::exception_ptr error, ErrorOptions options) {
  if (error) ReportError(error);  // the player is told less
  const std::string text = ErrorText(std::move(error), static_cast<bool>(options.doneAction));
  return CreateErrorDialog(text, std::move(options));
}

std::string DialogTool::WordsOf(std::exception_ptr error, std::string ours) {
  std::string said;
  try {
    if (error) std::rethrow_exception(error);
  } catch (const ServerException& refused) {
    said = LocalizationManager::ReplacePlaceHolderByJObject(refused.ErrorMsg, refused.Response);
  } catch (const WSCommonErrorException& refused) {
    if (refused.Error) said = refused.Error->Msg;
  } catch (...) {}
  return said.empty() ? ours : said;
}

std::string DialogTool::ErrorText(std::exception_ptr error, bool asksToRetry) {
  const std::string retry =
      I18N::Text(asksToRetry ? TextKey("loading_fail_retry") : TextKey("loading_fail_retry_later"));
  if (!error) return retry;
  try {
    std::rethrow_exception(error);
  } catch (const DiamondException&) {
    return I18N::Text("diamond_not_enough");
  } catch (const ServerException& refused) {
    if (refused.ErrorCode == 68) return I18N::Text("login_msg_error_token_exp");
    return WordsOf(error, retry + "\ncode:" + (refused.ErrorCode ? std::to_string(*refused.ErrorCode) : ""));
  } catch (const WSCommonErrorException& refused) {
    return WordsOf(error, RoomErrorText(refused.Error));
  } catch (const HttpError& failed) {
    if (failed.result.error == HttpResult::Error::Connection) return I18N::Text("no_network");
    return failed.result.status == 200 ? retry : retry + " code:" + std::to_string(failed.result.status);
  } catch (const DiskSpaceNotEnoughException&) {
    return I18N::Text("disk_space_not_enough_hint");
  } catch (...) {
    return retry;
  }
}

void DialogTool::ShowSimpleErrorDialog(std::exception_ptr error) {
  if (!error) return;
  try {
    std::rethrow_exception(error);
  } catch (const Cancelled&) {
    return;
  } catch (...) {}
  CreateErrorDialog(error)->Show();
}

PlainDialog* DialogTool::CreateDialog() {
  auto* dialog = DialogManager::GetDialog<PlainDialog>();
  DialogManager::Raise(dialog);
  Fill(dialog, dialog->doneButton, I18N::Text("ok"), kOK);
  Fill(dialog, dialog->cancelButton, I18N::Text("cancel"), kCancel, {}, false);
  Fill(dialog, dialog->closeButton, "", kCancel);
  return dialog;
}

void DialogTool::ShowDiamondNotEnoughDialog(std::function<void()> lead_to_more, int missing, std::string event) {
  auto* dialog = DialogManager::GetDialog<DiamondNotEnoughDialog>();
  const auto leave = [=](const char* label, std::function<void()> then) {
    return [=] {
      Report::Event(event, label, {}, "");
      dialog->DismissWithOKSE();
      if (then) then();
    };
  };
  dialog->SetTitle(I18N::Text("diamonds_missing_title"));
  dialog->SetMessage(missing > 0 ? I18N::TextWithArgs("diamonds_missing", {std::to_string(missing)})
                                 : I18N::Text("gem_not_enough"));
  dialog->doneButton.SetClick(leave("click_to_page", std::move(lead_to_more)));
  for (const Button& button : {dialog->cancelButton, dialog->closeButton}) button.SetClick(leave("close", {}));
  dialog->Show();
}

ConfirmPurchaseDialog* DialogTool::ShowConfirmPurchaseDialog(int price, const std::string& title,
                                                             std::function<void()> confirm,
                                                             std::function<void()> cancel) {
  auto* dialog = DialogManager::GetDialog<ConfirmPurchaseDialog>();
  dialog->SetTitle(title);
  dialog->doneButton.SetCaption(std::to_string(price));
  const Text caption(dialog->doneButton.FindBelow("caption"));
  dialog->doneButton.FindBelow("diamond").SetPosition({-caption.part()->OwnSize().x / 2 - 8, 0});  // left of the number
  dialog->Init(
      I18N::TextWithArgs("purchase_confirm", {std::to_string(price), title}),
      [=] {
        dialog->DismissWithOKSE();
        if (confirm) confirm();
      },
      [=] {
        dialog->DismissWithCancelSE();
        if (cancel) cancel();
      });
  dialog->Show();
  return dialog;
}

PlainDialog* DialogTool::CreateObtainedAllBoardRewardHintDialog() {
  auto* dialog = CreateDialog();
  dialog->SetTitle(I18N::Text("tips"));
  dialog->SetMessage(I18N::Text("board_ex_all_reward_obtained"));
  return dialog;
}

}  // namespace game
