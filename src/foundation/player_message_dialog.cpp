#include "foundation/player_message_dialog.h"

#include "foundation/i18n.h"
#include "foundation/sounds.h"

namespace game {

BasePlayerMessageDialog::BasePlayerMessageDialog() {
  cancelButton.SetClick([this] {
    OnCancel();
    DismissWithCancelSE();
  });
  doneButton.OnClick([this] { OnApply(); });
}

void BasePlayerMessageDialog::Show() {
  BaseDialog::Show();
  SEPlayer::Instance().PlayOneShot("SE_Up_Star");
}

std::string BasePlayerMessageDialog::GetLocationStr(std::optional<AppLocation> location) {
  const std::string text = FactsOf(location.value_or(AppLocation::TabMain)).text;
  return text.empty() ? "" : I18N::Text(text);
}

}  // namespace game
