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
  f.Vital("box_id", boxId)("fore_box", boxImage)("box_title", boxTitle)("color", nameColor);
  f("unlock_status", unlockStatus)("unlock_ts", unlockTs)("unlock_text", unlockText)("draw_info", drawInfo);
}

void UserModel::Json(platform::JsonFields& f) {
  f("auid", AUID)("screen_name", ScreenName)("avatar", Avatar)("name_box", NameBox);
  f("bf", BF)("gf", GF)("revive", Revive)("battle_bfs", BattleBFs)("entry_effects", EntryEffects);
  f("arrow", Arrow)("click_effect", ClickEffect);
  f("account_expiration", accountExpiration)("player_id", PlayerID);
}

void BoxModel::DrawInfo::Json(platform::JsonFields& f) { f("type", type)("border", border); }

}  // namespace game
