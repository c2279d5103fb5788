#include "versus/hub/player_card.h"

#include "foundation/hooks.h"
#include "shell/user_profile_manager.h"

namespace game {

PlayerInfoModel Self() {
  PlayerInfoModel self;
  if (const UserModel* user = UserProfileManager::Instance().User()) self.User = *user;
  if (AppState::Season && AppState::Season->Record) self.RankInfo = AppState::Season->Record->RankInfo;
  return self;
}

void PlayerCard::Show(const PlayerInfoModel& player, bool is_me) {
  rank->Show(player.RankInfo);
  name->Show(player);
  you.SetActive(is_me);
  team->Show(TeamOf(player.User.value_or(UserModel())));
}

}  // namespace game
