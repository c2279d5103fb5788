#include "online/waiting.h"

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/scopes.h"
#include "online/room.h"

namespace game {
namespace {

constexpr double kUnseen = 700, kPatience = 10'000;  // ms; most waits are over before anyone could read why

class WaitingDialog : public BaseDialog {  // its own, so that no alert takes its place
  const Scope above_mask_ = HoldBackLoadingMask();
};

Task<> TellAfterAWhile(std::shared_ptr<Scope> cover, std::string text, std::function<void()> leave) {
  co_await UnscaledDelay(kUnseen);
  const Ref<WaitingDialog> dialog = DialogManager::GetIndependentDialog<WaitingDialog>();
  for (const Button& button : {dialog->doneButton, dialog->cancelButton, dialog->closeButton}) button.SetActive(false);
  dialog->SetTitle(I18N::Text("tips"));
  dialog->SetMessage(text);
  dialog->doneButton.SetCaption(I18N::Text("vs_exit_room"));
  dialog->doneButton.SetClick([dialog, leave] {
    dialog->DismissWithOKSE();
    leave();
  });
  dialog->Show();
  *cover = Scope([dialog] {
    if (dialog) dialog->Dismiss();
  });
  co_await UnscaledDelay(kPatience - kUnseen);
  if (dialog && leave) dialog->doneButton.SetActive(true);
}

// Most breaks are over before anyone sees them.
Task<> WaitForLine(Component& /*screen*/, Ref<Link> link) {
  const auto back = [link] { return !link || link->State == LinkState::Available; };
  co_await UnscaledDelay(kUnseen);
  if (back()) co_return;
  const Scope waiting = ShowWaiting(I18N::Text("vs_waiting_reconnect"), [] { Rooms::Instance().BackToTab(); });
  co_await Until(back);
}

}  // namespace

void TellOfBreaks(Component& screen, Room& room) {
  room.link->State.Subscribe(&screen, [&screen, room = Ref(&room)](LinkState state) {
    if (room && state == LinkState::Reopening) WaitForLine(screen, room->link.get());  // both may end in one frame
  });
}

Scope ShowWaiting(const std::string& text, std::function<void()> leave) {
  const auto cover = std::make_shared<Scope>(Prompt::LoadingMask());
  const auto tells = std::make_shared<Task<>>(TellAfterAWhile(cover, text, std::move(leave)));
  return Scope([cover, tells] {
    tells->Cancel();
    cover->Close();
  });
}

}  // namespace game
