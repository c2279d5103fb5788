#pragma once
// What the shop sells for diamonds: characters, decorations, emoticons, entry effects, and bundles of them. Times are
// server times in ms.

#include "models/goods.h"
#include "models/lottery.h"

namespace game {

// Several things at one price.
struct ShopBannerModel {
  enum class Kind { OnlyRole = 1, OnlyRoleAndDecor, OnlyRoleDecorAndEmoticon };  // which goods count
  std::string id, title;
  Kind kind{};
  CoverModel background;
  int64_t expiration = 0;  // below 0: none
  std::vector<Goods<RoleModel>> roles;
  std::vector<Goods<DecorModel>> decors;
  std::vector<Goods<EmoticonInfoModel>> emoticons;

  bool CurrentVersionSupported() const { return kind <= Kind::OnlyRoleDecorAndEmoticon; }
  // Of what the player lacks. The reduced one is paid.
  int OriginalPrice() const;
  int Price() const;
  bool IsPurchaseAvailable() const;  // it has something new
  bool IsOwned() const;              // all of it, whatever counts
  void Json(platform::JsonFields& f);
};

struct DiscountModel {                    // the character store's own, for some purchases
  int off = 0;                            // percent
  int available = 0;                      // purchases left
  int64_t expiration = 0, refreshTs = 0;  // another one may be asked for from then on; 0: not set

  bool Applies(int64_t now) const { return available > 0 && now < expiration; }
  bool CanRefresh(int64_t now) const { return refreshTs > 0 && refreshTs < now; }
  int PriceOf(int price) const;
  void Json(platform::JsonFields& f);
};

struct BFStoreModel {
  std::vector<Goods<RoleModel>> roles;
  std::optional<DiscountModel> discount;
  bool discountDisable = false;
  void Json(platform::JsonFields& f);
};

struct ShopConfigModel {  // GET /korvandel/shop/goods
  using Pools = std::vector<LotteryModelV2>;
  std::optional<Pools> LotteryZone;  // without it the reply is no shop
  Pools ThemedLotteryZone, VSLegacyZone, VSLegacyPremiumZone;
  std::vector<ShopBannerModel> banners;
  std::optional<BFStoreModel> bfStore;
  void Json(platform::JsonFields& f);
};

struct EmoticonShopModel {  // GET /korvandel/shop/goods/emoticon
  std::vector<Goods<EmoticonInfoModel>> items;
  std::vector<ShopBannerModel> banners;
  void Json(platform::JsonFields& f);
};

}  // namespace game
