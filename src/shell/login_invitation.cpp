// Invites whoever has played for a while without an account to sign in. Once on each device.

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/udid_manager.h"
#include "platform/system/services.h"
#include "shell/places.h"

namespace game {
namespace {

constexpr int64_t kHalfADay = 12 * 60 * 60 * 1000;  // ms

bool Due() {
  return OutsideServices().HasSignIn() && !UDIDManager::SignedIn && !HintTagHelper::CurrentModel.hasShownLoginTips;
}

Task<bool> Show() {
  HintTagHelper::CurrentModel.hasShownLoginTips = true;
  const auto stays = std::make_shared<bool>(true);
  auto* dialog = DialogManager::GetDialog<ConfirmTipsDialog>();
  dialog->SetTitle(I18N::Text("pwik_login_guide_tip"));
  dialog->SetMessage("");
  dialog->doneButton.SetClick([=] {
    *stays = false;
    dialog->DismissWithOKSE();
    Prompt::Settings();
  });
  dialog->ShowWithClose(I18N::Text("go"));
  co_await dialog->WaitForDismiss();
  co_return *stays;
}
const Popup kInvitation(Popup::Home, 6, {.due = Due, .show = Show, .plays = 11, .age = kHalfADay});

}  // namespace
}  // namespace game
