#pragma once
// Players, as others see them.

#include "models/gamepad.h"
#include "models/role.h"
#include "platform/draw/draw.h"

namespace game {

struct BoxModel {  // the frame around a player's name
  struct DrawInfo {
    int type = 0;               // 1: nine-sliced, 2: tiled
    std::vector<float> border;  // left, bottom, right, top, in pixels
    void Json(platform::JsonFields& f);
  };
  std::string boxId, boxTitle, nameColor, unlockText;
  std::optional<CoverModel> boxImage;
  bool unlockStatus = false;
  int64_t unlockTs = 0;
  std::shared_ptr<DrawInfo> drawInfo;
  platform::SpritePtr BorderSprite;  // once it is loaded

  platform::Color GetColorByText() const { return platform::ParseColor(nameColor).value_or(platform::Color()); }
  int GetImageType() const;
  platform::Sprite::Border GetBorderWithDefault() const;
  void Json(platform::JsonFields& f);
};

struct UserModel {
  std::string AUID, ScreenName, PlayerID;
  std::optional<CoverModel> Avatar;
  std::optional<BoxModel> NameBox;
  std::optional<RoleModel> BF, GF, Revive;
  std::vector<std::optional<RoleModel>> BattleBFs;
  std::vector<std::optional<EntryEffectModel>> EntryEffects;  // the main one, the appended one
  std::optional<ArrowModel> Arrow;
  std::optional<ClickEffectModel> ClickEffect;
  int64_t accountExpiration = -1;  // above 0 while the account is being deleted
  void Json(platform::JsonFields& f);
};

}  // namespace game
