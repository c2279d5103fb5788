// A letter to the makers of the game.

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "foundation/utilities.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/system/device.h"
#include "platform/ui/controls.h"
#include "shell/settings/settings.h"

namespace game {
namespace {

Task<> Post(std::string letter) {
  const auto reply =
      co_await NetworkHelper::SimplePostRequestAsync<Json>("/common/feedback", {}, Json::Object{{"content", letter}});
  reply.ThrowIfRefused();
}

class FeedbackDialog : public BaseDialog {
  void Created() override;
  Task<> Start() override;
  Task<> Send();

  TextInput letter = ui("letter");
};

void FeedbackDialog::Created() {
  SetTitle(I18N::Text("feedback_title"));
  SetMessage(I18N::Text("feedback_message"));
  doneButton.SetCaption(I18N::Text("feedback_send"));
  cancelButton.SetActive(false);
  doneButton.SetClickable(false);
  doneButton.SetTask([this] { return Send(); });
  letter.OnChange(
      [this](const std::string& text) { doneButton.SetClickable(text.find_first_not_of(' ') != text.npos); });
}

Task<> FeedbackDialog::Start() {
  letter.Focus();
  return {};
}

Task<> FeedbackDialog::Send() {
  const bool sent =
      co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([text = letter.Get()] { return Post(text); });
  if (!sent) co_return;
  ToastManager::Show(I18N::Text("feedback_thanks"));
  Dismiss();
}

}  // namespace

void ShowFeedback(int order) {
  auto* dialog = DialogManager::GetDialog<FeedbackDialog>();
  if (order > 0) dialog->object.MakeCanvas(order);
  dialog->ShowWithOKSE();
}

void MailFeedback() {
  BaseUtilities::SendEmail(AppConfigManager::TryGetValue("feedback_email").String(), Device().product_name, "", "", "");
}

}  // namespace game
