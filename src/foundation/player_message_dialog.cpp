#include "foundation/player_message_dialog.h"

#include "foundation/i18n.h"
#include "foundation/sounds.h"

namespace game {

BasePlayerMessageDialog::BasePlayerMessageDialog() {
  cancelButton.OnClick([this] {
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
  switch (location.value_or(AppLocation::TabMain)) {
    case AppLocation::VSPrivateRoom: return I18N::Text("friend_refer_private_room");
    case AppLocation::VSBossFight: return I18N::Text("friend_refer_boss_fight");
    case AppLocation::VSWorldBoss: return I18N::Text("friend_refer_world_boss");
    case AppLocation::TeamVS: return I18N::Text("friend_refer_3v3");
    case AppLocation::GuildGodSlaying: return I18N::Text("friend_refer_guild_god_slaying");
    default: return "";
  }
}

}  // namespace game
