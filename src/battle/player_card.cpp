#include "battle/player_card.h"

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "shell/user_profile_manager.h"

namespace game {

PlayerInfoModel Self() {
  PlayerInfoModel self;
  if (const UserModel* user = UserProfileManager::Instance().User()) self.User = *user;
  if (AppState::Season && AppState::Season->Record) self.RankInfo = AppState::Season->Record->RankInfo;
  return self;
}

void PlayerCard::Show(const Fighter& fighter, const Match& match) {
  rank->Show(fighter.card.RankInfo);
  name->Show(fighter.card);
  const std::string& sings = fighter.side == PlayType::Boss ? match.stage.BossName : match.stage.BFName;
  part = sings.empty() ? "" : I18N::TextWithArgs("vs_as_sb", {sings});
  you.SetActive(&fighter == &match.fighters[match.self]);
  team->Show(TeamOf(fighter.card.User.value_or(UserModel())));
}

}  // namespace game
