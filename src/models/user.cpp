#include "models/user.h"

namespace game {

int BoxModel::GetImageType() const {
  const int type = drawInfo ? drawInfo->type : 0;
  return type == 1 || type == 2 ? type : 0;
}

platform::Sprite::Border BoxModel::GetBorderWithDefault() const {
  if (!drawInfo || drawInfo->border.size() < 4) return {30, 30, 30, 30};
  return {drawInfo->border[0], drawInfo->border[1], drawInfo->border[2], drawInfo->border[3]};
}

void BoxModel::Json(platform::JsonFields& f) {
  f.Vital("box_id", boxId), f("fore_box", boxImage), f("box_title", boxTitle), f("color", nameColor);
  f("unlock_status", unlockStatus), f("unlock_ts", unlockTs), f("unlock_text", unlockText), f("draw_info", drawInfo);
}

void UserModel::Json(platform::JsonFields& f) {
  f("auid", AUID), f("screen_name", ScreenName), f("avatar", Avatar), f("name_box", NameBox);
  f("bf", BF), f("gf", GF), f("revive", Revive), f("battle_bfs", BattleBFs), f("entry_effects", EntryEffects);
  f("arrow", Arrow), f("click_effect", ClickEffect);
  f("account_expiration", accountExpiration), f("player_id", PlayerID);
}

}  // namespace game
