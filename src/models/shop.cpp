#include "models/shop.h"

#include <algorithm>

namespace game {
namespace {

// Calls with each list of goods that counts, until one call answers true.
bool AnyCounting(const ShopBannerModel& banner, auto test) {
  using enum ShopBannerModel::Kind;
  const auto kind = banner.kind;
  const bool known = kind >= OnlyRole && kind <= OnlyRoleDecorAndEmoticon;
  return known && (test(banner.roles) || (kind >= OnlyRoleAndDecor && test(banner.decors)) ||
                   (kind >= OnlyRoleDecorAndEmoticon && test(banner.emoticons)));
}

bool Lacks(const auto& goods) {
  return std::ranges::any_of(goods, [](const auto& good) { return !good.owned; });
}

int Sum(const ShopBannerModel& banner, auto price) {
  int sum = 0;
  AnyCounting(banner, [&](const auto& goods) {
    for (const auto& good : goods)
      if (!good.owned) sum += price(good);
    return false;
  });
  return sum;
}

}  // namespace

int ShopBannerModel::OriginalPrice() const {
  if (kind < Kind::OnlyRole || !CurrentVersionSupported()) return 999;
  return Sum(*this, [](const auto& good) { return good.originalPrice; });
}
int ShopBannerModel::Price() const {
  return Sum(*this, [](const auto& good) { return good.discountPrice.value_or(0); });  // as the server counts
}
bool ShopBannerModel::IsPurchaseAvailable() const {
  return AnyCounting(*this, [](const auto& goods) { return Lacks(goods); });
}
bool ShopBannerModel::IsOwned() const { return !Lacks(roles) && !Lacks(decors) && !Lacks(emoticons); }

void ShopBannerModel::Json(platform::JsonFields& f) {
  f.Vital("id", id)("title", title)("type", kind)("background", background)("expiration", expiration);
  f("role_goods_list", roles)("decor_goods_list", decors)("emoticon_goods_list", emoticons);
}

// The server rounds in the same way.
int DiscountModel::PriceOf(int price) const {
  return static_cast<int>((static_cast<float>(off) * -0.01f + 1) * static_cast<float>(price));
}

void ShopConfigModel::Json(platform::JsonFields& f) {
  f("lottery_zone_v2", LotteryZone)("themed_lottery_zone", ThemedLotteryZone)("vs_legacy_zone", VSLegacyZone);
  f("vs_legacy_premium_zone", VSLegacyPremiumZone)("banners", banners)("bf_store", bfStore);
  // The zone decides how a pool looks, whatever its type says. The first one holds other things than lotteries, too.
  using Type = LotteryModelV2::LotteryType;
  if (LotteryZone) std::erase_if(*LotteryZone, [](const auto& pool) { return pool.Type != Type::Customize; });
  for (const auto& [zone, type] :
       {std::pair(&ThemedLotteryZone, Type::ThemedLottery), std::pair(&VSLegacyZone, Type::VSLegacy),
        std::pair(&VSLegacyPremiumZone, Type::VSLegacyPremium)})
    for (LotteryModelV2& pool : *zone) pool.Type = type;
}

void DiscountModel::Json(platform::JsonFields& f) {
  f("off", off)("available", available)("expiration", expiration)("refresh_ts", refreshTs);
}
void BFStoreModel::Json(platform::JsonFields& f) {
  f("role_goods_list", roles)("discount", discount)("discount_disable", discountDisable);
}
void EmoticonShopModel::Json(platform::JsonFields& f) { f("items", items)("banners", banners); }

}  // namespace game
