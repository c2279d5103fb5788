#include "online/waiting.h"

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"

namespace game {
namespace {

constexpr double kPatience = 10'000;  // ms

Task<> OfferWayOut(Ref<SimpleAlertDialog> dialog) {
  co_await UnscaledDelay(kPatience);
  if (dialog) dialog->doneButton.SetActive(true);
}

}  // namespace

Scope ShowWaiting(const std::string& text, std::function<void()> leave) {
  const Ref<SimpleAlertDialog> dialog = DialogTool::CreateAlertDialog(
      {.message = text, .doneText = I18N::Text("vs_exit_room"), .doneAction = [leave](BaseDialog& waiting) {
         waiting.Dismiss();
         leave();
       }});
  dialog->doneButton.SetActive(false);
  dialog->Show();
  if (leave) OfferWayOut(dialog);
  return Scope([dialog] {
    if (dialog) dialog->Dismiss();
  });
}

}  // namespace game
